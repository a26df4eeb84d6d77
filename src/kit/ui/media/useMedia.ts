import { isNativeShell } from '../../../lib/session.ts'
import { useLoad } from '../../data/useLoad.ts'
import { useObjectUrl } from '../../data/useObjectUrl.ts'
import { fetchMedia, type MediaRequest } from './fetchMedia.ts'

interface MediaOptions extends MediaRequest {
  /** Loads it once this is true. */
  when?: boolean
  /** Fetches it in browsers too, for its limit or its kind to be checked. */
  always?: boolean
}

/**
 * What an image, audio or video element can show of the service: `<audio src={useMedia(…).src} />`.
 * The phone shell signs its requests itself, which an element can't, so there the file is fetched.
 */
export function useMedia(address: string, { when = true, always = false, ...file }: MediaOptions) {
  const isLocal = /^(data|blob):/i.test(address)
  const isFetched = address !== '' && !isLocal && (always || isNativeShell())
  const media = useLoad(
    ['media', address, file.accept],
    (signal) => fetchMedia(address, file, signal),
    { when: when && isFetched },
  )
  const made = useObjectUrl(media.data)
  return {
    src: isFetched ? made : address,
    error: media.error,
    retry: media.reload,
  }
}
