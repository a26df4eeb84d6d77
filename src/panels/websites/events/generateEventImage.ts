import { RequestError } from '../../../lib/http.ts'
import { parseNumericId, toObjectOrEmpty } from '../../../lib/read.ts'
import {
  createRetryIdStore,
  getRequestIdHeader,
  isRequestOutcomeUnknown,
} from '../../../lib/retryIds.ts'
import { downloadGeneratedImage } from '../../../publishing/index.ts'
import { getOperationStatus } from '../operations.ts'
import type { EventDraft } from './draft.ts'
import { getErrorWithDetails } from './eventErrors.ts'
import { getSiteApiPath, request, verifyOperationReply, WRITE_TIMEOUT_MS } from './requests.ts'

export interface EventImageRequest {
  prompt: string
  mode: EventDraft['reference_mode']
  reference: File | null
}

/**
 * Request ids for generating images, which costs money. A retry reuses the id until the image has
 * arrived or the service reports that it failed.
 */
const imageRequestIds = createRetryIdStore({
  neverExpires: true,
  shouldKeepId: (failure) =>
    isRequestOutcomeUnknown(failure) &&
    !(failure instanceof RequestError && getOperationStatus(failure.body) === 'failed'),
})

/**
 * Generates an image, which is also saved in My Files. Calls `onSaved` before downloading it.
 * `imageKey` comes from `getGeneratedImageKey`. It only stays the same if the request does.
 */
export function generateEventImage(
  siteId: number | string,
  imageKey: string,
  { prompt, mode, reference }: EventImageRequest,
  onSaved: () => void,
): Promise<File> {
  // Each image has its own slot, so the content of a slot never changes and can be null.
  const slot = `${siteId} ${imageKey}`
  return imageRequestIds.send(slot, null, async (requestId) => {
    const form = new FormData()
    form.set('prompt', prompt)
    form.set('reference_mode', mode)
    if (mode !== 'none' && reference) form.set('reference_image', reference)
    const { result } = await request(`${getSiteApiPath(siteId)}/event-image`, {
      method: 'POST',
      form,
      headers: getRequestIdHeader(requestId),
      fallbackMessage: 'Image preparation could not finish.',
      timeoutMs: WRITE_TIMEOUT_MS,
      // Accept every response here. `verifyOperationReply` then checks it, because the image may
      // exist even if the response reports an error.
      isSuccess: () => true,
      read: verifyOperationReply,
    }).catch((failure: unknown) => {
      throw getErrorWithDetails(failure)
    })
    const fileId = parseNumericId(toObjectOrEmpty(result['provider'])['file_id'])
    if (!fileId)
      throw new Error(
        'Image was not returned with a saved file reference. Check My Files before generating another.',
      )
    onSaved()
    return downloadGeneratedImage(fileId, 'event', {
      downloadFailed:
        'The image was saved, but its download failed. Try again to retrieve the same saved image.',
      unsupportedType: 'The saved output was not an image.',
    })
  })
}
