import { hasSucceeded, RequestError } from '../../lib/http.ts'
import { toFields, type Fields } from '../../lib/read.ts'

/**
 * Reads the result of a write on a WordPress site. Throws an error unless the service has verified
 * the write there. The next click then repeats the same request.
 */
export const readVerifiedResult =
  (fallbackMessage: string) =>
  (body: unknown): { response: string; result: Fields } => {
    const fields = toFields(body)
    const result = toFields(fields['result'])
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
  toFields(body)['status'] || toFields(toFields(body)['result'])['status']

export const isPartial = (answer: unknown) => getOperationStatus(answer) === 'partial'

/**
 * For `isSuccess`. After a rejected write, the next click sends a new request. A partly completed
 * write isn't rejected, because sending it again could duplicate content.
 */
export const isAcceptedOrPartial = (answer: Fields) =>
  isPartial(answer) || (getOperationStatus(answer) !== 'failed' && hasSucceeded(answer))
