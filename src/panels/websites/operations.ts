import { RequestError } from '../../lib/http.ts'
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
    const status = fields['status'] || result['status']
    const response = wordsIn(fields['response'])
    if (fields['success'] === true && status === 'succeeded') return { response, result }
    throw new RequestError(wordsIn(fields['error']) || response || unverified, 'json', 0, answer)
  }

const wordsIn = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
