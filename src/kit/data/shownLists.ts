import { isNotFoundError, isConflictError } from '../../lib/http.ts'
import { pause } from '../../lib/pause.ts'

/** The reload functions of all lists on screen. */
const reloads = new Set<() => unknown>()

/**
 * Registers the reload function of a list that doesn't use `useLoad`. It is called when an action
 * fails because someone else has deleted or changed the record.
 */
export function registerListReload(reload: () => unknown): () => void {
  reloads.add(reload)
  return () => void reloads.delete(reload)
}

/**
 * Reloads all lists on screen after an action has failed because someone else deleted or changed
 * the record. Otherwise, the outdated record would stay in the list, and every action on it would
 * fail.
 */
export async function reloadShownLists(): Promise<void> {
  const loads = [...reloads].map(async (reload) => reload())
  // If the service hangs, stop waiting, because the error message appears only after this.
  await Promise.race([Promise.allSettled(loads), pause(TIMEOUT_MS)])
}

const TIMEOUT_MS = 5000

/**
 * For actions that don't use `useActionRunner`: if one fails because someone else has deleted or
 * changed the record, the lists reload, so that the next attempt works.
 */
export async function reloadAfterNotFoundOrConflict(
  failure: unknown,
  onNotFound: () => unknown = reloadShownLists,
): Promise<void> {
  if (isNotFoundError(failure)) await onNotFound()
  if (isConflictError(failure)) await reloadShownLists()
}
