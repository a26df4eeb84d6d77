import { getErrorMessage } from '../../../../lib/getErrorMessage.ts'
import { RequestError } from '../../../../lib/http.ts'
import { isRequestOutcomeUnknown } from '../../../../lib/retryIds.ts'
import { canSucceedAsNewRequest } from '../../../api.ts'
import { createRequestIdStore } from '../../../requestIds.ts'
import { requestGeneratedFile } from '../../../generatedFiles.ts'

/** The name under which the ID of the last request for a picture is stored. */
const SLOT = 'artwork'

/**
 * Requests a picture from the service. Sending the same content again returns the same picture,
 * until the user deletes its file or `discardArtworkRequest` is called.
 */
export async function sendArtworkRequest(scope: string, content: object) {
  const generatePicture = (client_request_id: string) =>
    requestGeneratedFile(
      'media',
      { ...content, client_request_id },
      'Artwork could not be created.',
    )
  try {
    return await createRequestIdStore(scope).send(
      SLOT,
      content,
      generatePicture,
      // Remember the file, to find out later whether it was deleted.
      (response) => ({ file: response.file }),
    )
  } catch (failure) {
    if (!isResponseLost(failure)) throw failure
    throw new Error(`${getErrorMessage(failure)} ${RETRY_HINT}`)
  }
}

const RETRY_HINT =
  'Check Files before starting a different request. Retrying this unchanged request keeps the same request ID.'

/**
 * Returns whether a picture may have been generated although the request failed. If the service
 * says that the request can be retried, no picture was generated.
 */
const isResponseLost = (failure: unknown): boolean =>
  failure instanceof RequestError &&
  isRequestOutcomeUnknown(failure) &&
  !canSucceedAsNewRequest(failure)

/** Returns whether submitting the same prompt again would return an earlier picture. */
export const hasStoredArtworkRequest = (scope: string): boolean =>
  createRequestIdStore(scope).has(SLOT)

export const discardArtworkRequest = (scope: string): void =>
  createRequestIdStore(scope).release(SLOT)
