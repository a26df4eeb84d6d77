import { getResponseErrorsByField } from './errorResponses.ts'
import { RequestError } from './requestErrors.ts'

/**
 * Use it for writes that send the version they are based on:
 * `.catch(rethrowVersionErrorAsConflict)`. If the service has rejected the version as outdated,
 * which it may do with any status, the error is rethrown as a conflict. An error that names no field
 * may be about the version, so it is treated in the same way.
 */
export function rethrowVersionErrorAsConflict(failure: unknown): never {
  if (!(failure instanceof RequestError) || !mayBeVersionError(failure)) throw failure
  throw new RequestError(failure.message, failure.kind, 409, failure.body)
}

function mayBeVersionError({ kind, status, body }: RequestError): boolean {
  const isRefused = kind === 'refused' || (kind === 'http' && status < 500)
  if (!isRefused || NON_CONFLICT_STATUSES.includes(status)) return false
  const fields = Object.keys(getResponseErrorsByField(body))
  return fields.length === 0 || fields.some((field) => isListIndex(field) || isVersionField(field))
}

/**
 * Error statuses that never mean an edit conflict. They stand for missing permissions or records,
 * an expired session or a rate limit.
 */
const NON_CONFLICT_STATUSES = [401, 403, 404, 410, 419, 429]

/**
 * If the errors are a list, their keys are numbers. They don't name a field, so they may be about
 * the version.
 */
const isListIndex = (key: string) => /^\d+$/.test(key)

/** Whether the service reports an outdated version under this field. */
const isVersionField = (field: string) => /revision|version|hash|token|^expected_/.test(field)
