import { isNotFound, isConflict } from '../../lib/http.ts'
import { pause } from '../../lib/pause.ts'

/** The reload functions of all lists on screen. */
const reloads = new Set<() => unknown>()

/**
 * For lists that don't use `useLoad`: they reload when a record turns out to be deleted or changed.
 */
export function registerReload(reload: () => unknown): () => void {
  reloads.add(reload)
  return () => void reloads.delete(reload)
}

/**
 * Otherwise records that others have changed would stay on screen, and every action on them would
 * fail.
 */
export async function reloadShownLists(): Promise<void> {
  const loads = [...reloads].map(async (reload) => reload())
  // If the service hangs, don't delay the error message any longer.
  await Promise.race([Promise.allSettled(loads), pause(TIMEOUT_MS)])
}

const TIMEOUT_MS = 5000

/**
 * For actions that don't use `useAction`: if one fails because somebody else has deleted or changed
 * the record, the lists reload, so that the next attempt works.
 */
export async function reloadIfStale(
  failure: unknown,
  onGone: () => unknown = reloadShownLists,
): Promise<void> {
  if (isNotFound(failure)) await onGone()
  if (isConflict(failure)) await reloadShownLists()
}
