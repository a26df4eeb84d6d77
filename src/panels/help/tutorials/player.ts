import { nativeBridge } from '../../../lib/session.ts'
import { shellAssetUrl } from '../../../lib/urls.ts'

const hosts = import.meta.env as Record<string, string | undefined>

/** An address at one of the video hosts in the settings; without one, at the service itself. */
const at = (host: string | undefined, address: string) =>
  host ? `${host.replace(/\/$/, '')}${address}` : shellAssetUrl(address)

export const thumbnailAddress = (video: string): string =>
  at(hosts['VITE_VIDEO_PICTURES'], `/vi/${encodeURIComponent(video)}/mqdefault.jpg`)

/** The host's player doesn't run in the page of the iOS app, so the service has a page around it. */
export function playerAddress(video: string): string {
  const id = encodeURIComponent(video)
  return isOnIos()
    ? shellAssetUrl(`/mobile/tutorial-player.html?video=${id}`)
    : at(hosts['VITE_VIDEO_PLAYER'], `/embed/${id}?autoplay=1&rel=0`)
}

export const isOnIos = () => nativeBridge()?.platform === 'ios'
