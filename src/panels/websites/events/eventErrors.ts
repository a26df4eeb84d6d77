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
  const isClientError = failure.status >= 400 && failure.status < 500
  return !hasResponseDetails(failure) && !isClientError
}

const hasResponseDetails = (failure: unknown): failure is RequestError =>
  failure instanceof RequestError && Object.keys(toObjectOrEmpty(failure.body)).length > 0

/** Returns the error to show to the user if creating an event has failed. */
export function getEventCreationError(failure: unknown): unknown {
  if (hasResponseDetails(failure)) return getErrorWithDetails(failure)
  // Don't suggest trying again, because an event that may exist is never sent twice.
  return mayHaveCreatedEvent(failure)
    ? replaceErrorMessage(
        failure,
        `${UNCONFIRMED} This event may already exist, so check WordPress.`,
      )
    : failure
}

export const UNCONFIRMED = 'Quorvin could not confirm completion.'

/**
 * Returns the error with the response's own message, if there is one, and with details: a warning if
 * part of the request may already have been carried out, and a reference number. Without details in
 * the response, the error is returned unchanged.
 */
export function getErrorWithDetails(failure: unknown): unknown {
  if (!hasResponseDetails(failure)) return failure
  const body = toObjectOrEmpty(failure.body)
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
