import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { RequestError, replaceErrorMessage } from '../../../lib/http.ts'
import { parseNumericId, toObjectList, toObjectOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import { isOperationPartlyCompleted } from '../operations.ts'

/**
 * Whether the event may exist although creating it has failed. Then it must not be sent again, not
 * even with changes.
 */
export function mayHaveCreatedEvent(failure: unknown): boolean {
  if (!(failure instanceof RequestError) || failure.kind === 'refused') return false
  if (failure.kind === 'network' || failure.kind === 'timeout') return true
  if (isOperationPartlyCompleted(failure.body)) return true
  // An empty response or an HTML page doesn't say whether the event was created.
  const hasDetails = Object.keys(toObjectOrEmpty(failure.body)).length > 0
  const isClientError = failure.status >= 400 && failure.status < 500
  return !hasDetails && !isClientError
}

/**
 * Returns the error with the response's own message, if there is one, and with details: a warning if
 * part of the request may already have been carried out, and a reference number. Returns null if the
 * error has no response, or an empty one.
 */
export function getErrorWithDetails(failure: unknown): unknown {
  const body = toObjectOrEmpty(failure instanceof RequestError ? failure.body : null)
  if (Object.keys(body).length === 0) return null
  const result = toObjectOrEmpty(body['result'])
  const sentences = [toTextOrEmpty(body['response']).trim() || getErrorMessage(failure)]
  if (isOperationPartlyCompleted(body)) {
    const events = toObjectList(toObjectOrEmpty(result['provider'])['events'])
    const ids = events.flatMap((event) => parseNumericId(event['id']) ?? [])
    if (ids.length > 0)
      sentences.push(`Reported event IDs to inspect: ${ids.map((id) => `#${id}`).join(', ')}.`)
    sentences.push(
      'Check WordPress or My Files before starting a new request; part of this request may already exist.',
    )
  }
  const reference = toTextOrEmpty(result['operation_id'])
  if (reference) sentences.push(`Reference: ${reference}.`)
  return replaceErrorMessage(failure, sentences.join(' '))
}
