import { RequestError } from '../../lib/http.ts'

/**
 * Somebody else may have been first. Then what there is now is read before the refusal shows, and
 * the next press works: `await orReload(() => save(typed), list.reload)`.
 */
export async function orReload<Result>(
  work: () => Promise<Result>,
  reload: () => unknown,
): Promise<Result> {
  try {
    return await work()
  } catch (failure) {
    if (failure instanceof RequestError && failure.status === 409) await reload()
    throw failure
  }
}
