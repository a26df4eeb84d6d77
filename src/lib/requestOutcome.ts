import { toObjectOrEmpty } from './convertJsonValues.ts'
import { RequestError } from './requestErrors.ts'

/**
 * Whether it is unknown, after a failed request, if the service has processed it. This includes
 * responses that can't be read (`json`), but not those that report a failure (`refused`).
 */
export function isRequestOutcomeUnknown(failure: unknown): boolean {
  if (!(failure instanceof RequestError)) return true
  return failure.status === 0 || failure.status >= 500 || failure.kind === 'json'
}

/**
 * Returns whether a paid order may still be completed after this failure, so that a retry has to
 * keep its ID. The status "failed" rules this out. Other refusals, such as "conflict", may mean
 * that the service is already processing the order. Use this function as `shouldKeepId`.
 */
export function canFailedRequestStillComplete(failure: unknown): boolean {
  if (!(failure instanceof RequestError)) return true
  const { status, tool_result: result } = toObjectOrEmpty(failure.body)
  const hasFailed = status === 'failed' || toObjectOrEmpty(result)['status'] === 'failed'
  return !hasFailed && (failure.kind === 'refused' || isRequestOutcomeUnknown(failure))
}
