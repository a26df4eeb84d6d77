import { isNativeApp } from '../../../lib/session.ts'
import { useLoad } from '../../data/useLoad.ts'
import { useObjectUrl } from '../../data/useObjectUrl.ts'
import { fetchMedia, type MediaRequest } from './fetchMedia.ts'

interface MediaOptions extends MediaRequest {
  /** Whether to load the file. Set it to false to load the file later. */
  enabled?: boolean
  /**
   * Whether browsers, too, download the whole file before displaying it, so that its size or type
   * can be checked. The phone app always does this.
   */
  loadsInBrowser?: boolean
}

/**
 * Returns the source for an image, audio or video element: `<audio src={useMediaFile(…).src} />`.
 * In the phone app, the file is downloaded first, because requests have to be signed, and the
 * element itself can't do that.
 */
export function useMediaFile(
  address: string,
  { enabled = true, loadsInBrowser = false, ...file }: MediaOptions,
) {
  const isLocal = /^(data|blob):/i.test(address)
  const isFetched = address !== '' && !isLocal && (loadsInBrowser || isNativeApp())
  const media = useLoad(
    ['media', address, file.accept],
    (signal) => fetchMedia(address, file, signal),
    { enabled: enabled && isFetched },
  )
  const objectUrl = useObjectUrl(media.data)
  return {
    src: isFetched ? objectUrl : address,
    error: media.error,
    retry: media.reload,
  }
}
