import { nativeBridge } from '../../../lib/session.ts'
import { shellAssetUrl } from '../../../lib/urls.ts'

const env = import.meta.env as Record<string, string | undefined>

/** Returns an address at a video host from the settings, or at the service if none is set. */
const getHostUrl = (host: string | undefined, address: string) =>
  host ? `${host.replace(/\/$/, '')}${address}` : shellAssetUrl(address)

export const getThumbnailUrl = (video: string): string =>
  getHostUrl(env['VITE_VIDEO_PICTURES'], `/vi/${encodeURIComponent(video)}/mqdefault.jpg`)

/**
 * The host's player doesn't work directly in the iOS app, so the service provides a page that
 * contains it.
 */
export function getPlayerUrl(video: string): string {
  const id = encodeURIComponent(video)
  return isOnIos()
    ? shellAssetUrl(`/mobile/tutorial-player.html?video=${id}`)
    : getHostUrl(env['VITE_VIDEO_PLAYER'], `/embed/${id}?autoplay=1&rel=0`)
}

export const isOnIos = () => nativeBridge()?.platform === 'ios'
