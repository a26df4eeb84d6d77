import { isAccepted, RequestError } from '../../lib/http.ts'
import { fieldsOf, type Fields } from '../../lib/read.ts'

/**
 * Reads what a write on a WordPress site came to. It counts once the service has seen it there: a part
 * of it, or an answer without that word, leaves the user to look, and the next press is the same request.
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

/** An `accept`: after a refusal the next press is another request, but not where a part was done. */
export const isUnfailed = (answer: Fields) =>
  isPartial(answer) || (statusIn(answer) !== 'failed' && isAccepted(answer))
