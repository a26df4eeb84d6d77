import { RequestError } from '../../lib/http.ts'
import type { Loaded } from './useLoad.ts'

/**
 * Saves changed fields if the service only accepts whole records: loads the latest record and
 * applies only the changed fields to it, so that changes by others aren't overwritten. If a field
 * is a list that several users change, pass a function as `changes`: it gets the latest record.
 */
export async function patchLatestRecord<Whole extends object, Answer>({
  loadLatest,
  changes,
  save,
}: {
  loadLatest: () => Promise<Whole>
  changes: Partial<Whole> | ((latest: Whole) => Partial<Whole>)
  save: (whole: Whole) => Promise<Answer>
}): Promise<Answer> {
  const latest = await loadLatest()
  const changedFields = typeof changes === 'function' ? changes(latest) : changes
  return save({ ...latest, ...changedFields })
}

/**
 * Reloads a list and returns one of its records, for `patchLatestRecord` if the service can't load
 * that record alone: `reloadAndFindItem(entries, (all) => all.find(({ id }) => id === entry.id))`
 */
export async function reloadAndFindItem<Data, Item>(
  load: Pick<Loaded<Data>, 'reload' | 'waitForData'>,
  find: (data: Data) => Item | undefined,
  goneMessage = 'This item no longer exists.',
): Promise<Item> {
  if (!(await load.reload())) throw new Error(RELOAD_FAILED)
  const found = find(await load.waitForData())
  if (!found) throw new RequestError(goneMessage, 'http', 404)
  return found
}

const RELOAD_FAILED =
  'The latest version could not be loaded, so nothing was saved. Please try again.'
