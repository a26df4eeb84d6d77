import { isNativeShell } from '../../../lib/session.ts'
import { useLoad } from '../../data/useLoad.ts'
import { useObjectUrl } from '../../data/useObjectUrl.ts'
import { fetchMedia, type MediaRequest } from './fetchMedia.ts'

interface MediaOptions extends MediaRequest {
  /** Loads the file once this is true. */
  enabled?: boolean
  /** Also loads the file in browsers, to check its size or type. */
  loadsInBrowser?: boolean
}

/**
 * Returns the source for an image, audio or video element: `<audio src={useMedia(…).src} />`. The
 * phone shell signs its requests, which an element can't do, so the file is loaded first.
 */
export function useMedia(
  address: string,
  { enabled = true, loadsInBrowser = false, ...file }: MediaOptions,
) {
  const isLocal = /^(data|blob):/i.test(address)
  const isFetched = address !== '' && !isLocal && (loadsInBrowser || isNativeShell())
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
