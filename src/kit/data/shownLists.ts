import { isGone, isConflict } from '../../lib/http.ts'
import { pause } from '../../lib/pause.ts'

/** What is on screen, each with its way to load again. */
const lists = new Set<() => unknown>()

/** For a list that `useLoad` doesn't load: it loads again when a record turns out to be gone. */
export function registerList(reload: () => unknown): () => void {
  lists.add(reload)
  return () => void lists.delete(reload)
}

/** What somebody else has deleted or changed would stay in the lists, and fail at every press. */
export async function reloadLists(): Promise<void> {
  const loads = [...lists].map(async (reload) => reload())
  // A service that hangs holds back no error for long.
  await Promise.race([Promise.allSettled(loads), pause(TIMEOUT_MS)])
}

const TIMEOUT_MS = 5000

/**
 * For whatever a press does without `useAction`: when it has failed because somebody else has deleted
 * or changed the record, that is read anew, so that the next press works.
 */
export async function reloadIfStale(
  failure: unknown,
  onGone: () => unknown = reloadLists,
): Promise<void> {
  if (isGone(failure)) await onGone()
  if (isConflict(failure)) await reloadLists()
}
