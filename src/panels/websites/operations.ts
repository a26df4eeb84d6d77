import { isAccepted, RequestError } from '../../lib/http.ts'
import { fieldsOf, type Fields } from '../../lib/read.ts'

/**
 * Reads the result of a write on a WordPress site. The write only counts if the service has
 * verified it there. Otherwise this throws an error that tells the user to check, and the next
 * click repeats the same request.
 */
export const readVerified =
  (unverified: string) =>
  (answer: unknown): { response: string; result: Fields } => {
    const fields = fieldsOf(answer)
    const result = fieldsOf(fields['result'])
    const response = wordsIn(fields['response'])
    if (fields['success'] === true && statusIn(answer) === 'succeeded') return { response, result }
    throw new RequestError(wordsIn(fields['error']) || response || unverified, 'json', 0, answer)
  }

const wordsIn = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

export const statusIn = (answer: unknown) =>
  fieldsOf(answer)['status'] || fieldsOf(fieldsOf(answer)['result'])['status']

export const isPartial = (answer: unknown) => statusIn(answer) === 'partial'

/**
 * For `accept`: after a rejected write, the next click sends a new request. A partly completed
 * write isn't rejected, because sending it again could duplicate content.
 */
export const isUnfailed = (answer: Fields) =>
  isPartial(answer) || (statusIn(answer) !== 'failed' && isAccepted(answer))
