import { hasSucceeded, RequestError } from '../../lib/http.ts'
import { toFields, type Fields } from '../../lib/read.ts'

/**
 * Reads the result of a write on a WordPress site. The write only counts if the service has
 * verified it there. Otherwise this throws an error that tells the user to check, and the next
 * click repeats the same request.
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
 * For `accept`: after a rejected write, the next click sends a new request. A partly completed
 * write isn't rejected, because sending it again could duplicate content.
 */
export const isAcceptedOrPartial = (answer: Fields) =>
  isPartial(answer) || (getOperationStatus(answer) !== 'failed' && hasSucceeded(answer))
