import { isSuccessResponse, RequestError } from '../../lib/http.ts'
import { toObjectOrEmpty, type Fields } from '../../lib/read.ts'

/**
 * Returns a function that reads the result of a write on a WordPress site. It throws an error if
 * the service hasn't verified that the write succeeded, so that the next click repeats the same
 * request.
 */
export const getVerifiedResultReader =
  (fallbackMessage: string) =>
  (body: unknown): { response: string; result: Fields } => {
    const fields = toObjectOrEmpty(body)
    const result = toObjectOrEmpty(fields['result'])
    const response = toTrimmedText(fields['response'])
    if (fields['success'] === true && getOperationStatus(body) === 'succeeded')
      return { response, result }
    throw new RequestError(
      toTrimmedText(fields['error']) || response || fallbackMessage,
      'json',
      0,
      body,
    )
  }

const toTrimmedText = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

export const getOperationStatus = (body: unknown) =>
  toObjectOrEmpty(body)['status'] || toObjectOrEmpty(toObjectOrEmpty(body)['result'])['status']

export const isOperationPartlyCompleted = (response: unknown) =>
  getOperationStatus(response) === 'partial'

/**
 * Options for a request that changes a WordPress site. It only succeeds if the service has verified
 * the whole change. After any other response that may have changed something, the next click repeats
 * the same request, so that no content is duplicated.
 */
export const getVerifiedChangeOptions = (fallbackMessage: string) => ({
  fallbackMessage,
  isSuccess: isChangeAcceptedOrPartial,
  read: getVerifiedResultReader(fallbackMessage),
})

/**
 * Returns whether a change was at least partly completed. A partly completed change counts as
 * accepted: if it were rejected, the next click would send a new request, which could duplicate
 * content. `getVerifiedResultReader` then throws an error for it.
 */
export const isChangeAcceptedOrPartial = (response: Fields) =>
  isOperationPartlyCompleted(response) ||
  (getOperationStatus(response) !== 'failed' && isSuccessResponse(response))
