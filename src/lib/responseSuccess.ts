import { hasReaderForField } from './read.ts'

interface SuccessOptions {
  isSuccess?: ((body: Record<string, unknown>) => unknown) | undefined
  read?: unknown
}

/**
 * Returns whether a response with a success status, such as 200, says that the request has failed:
 *
 * 1. If the client has an `isSuccess` function, it decides.
 * 2. If `read` has a reader for `success`, the feature decides itself what the value means.
 * 3. Otherwise, `success: false` is a failure, unless the body has a `status` that isn't a failure.
 */
export function isRefusedByService(
  { isSuccess, read }: SuccessOptions,
  body: Record<string, unknown>,
): boolean {
  if (isSuccess) return !isSuccess(body)
  if (hasReaderForField(read, 'success')) return false
  return body['success'] === false && !hasSuccessStatus(body)
}

/**
 * Returns whether a write has succeeded, for endpoints that can refuse it with a success status
 * such as 200. Pass it to the client: `isSuccess: isSuccessResponse`.
 */
export const isSuccessResponse = (body: Record<string, unknown>): boolean =>
  hasSuccessStatus(body) ?? body['success'] !== false

/**
 * Returns whether the field `status` of a response stands for a success, or null if there is none.
 * A status that isn't final, such as "generating", counts as a success.
 */
function hasSuccessStatus(body: Record<string, unknown>): boolean | null {
  const result = body['tool_result'] as { status?: unknown } | null | undefined
  const statuses = [body['status'], result?.status].filter((it) => it && typeof it === 'string')
  if (statuses.length === 0) return null
  return !statuses.some((status) => FAILURE_STATUSES.includes(status))
}

const FAILURE_STATUSES: readonly unknown[] = ['failed', 'error', 'invalid', 'conflict', 'rejected']
