import { getNativeBridge } from '../../../lib/session.ts'
import { shellAssetUrl } from '../../../lib/urls.ts'

const env = import.meta.env as Record<string, string | undefined>

/** Returns the URL of `path` at a video host, or at the service if no host is configured. */
const getVideoHostUrl = (host: string | undefined, path: string) =>
  host ? `${host.replace(/\/$/, '')}${path}` : shellAssetUrl(path)

export const getTutorialThumbnailUrl = (videoId: string): string =>
  getVideoHostUrl(env['VITE_VIDEO_PICTURES'], `/vi/${encodeURIComponent(videoId)}/mqdefault.jpg`)

/**
 * Returns the URL of the player for a tutorial video. In the iOS app, the video host's player only
 * works inside a page that our service provides.
 */
export function getTutorialPlayerUrl(videoId: string): string {
  const id = encodeURIComponent(videoId)
  return isInIosApp()
    ? shellAssetUrl(`/mobile/tutorial-player.html?video=${id}`)
    : getVideoHostUrl(env['VITE_VIDEO_PLAYER'], `/embed/${id}?autoplay=1&rel=0`)
}

export const isInIosApp = () => getNativeBridge()?.platform === 'ios'
