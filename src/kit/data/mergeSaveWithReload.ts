import { getChangedFields, omitFields } from './changedFields.ts'

/** A record that a form uses instead of the loaded one. */
export interface RecordOverride<Values> {
  record: Values
  /**
   * The loaded record that `record` replaces. The override ends as soon as the loaded record differs
   * from this one.
   */
  replacedRecord: Values
}

interface SaveAndReload<Values> {
  /** The record that the service has returned for the save. */
  response: Values
  savedFieldNames: readonly string[]
  /** The last record that was loaded before the save. */
  loadedBefore: Values
  /** The latest loaded record. Differs from `loadedBefore` if it was reloaded during the save. */
  loadedNow: Values
  /** The record in the form before the save. Unlike `loadedBefore`, it includes earlier saves. */
  savedBefore: Values
}

/**
 * Combines the response of a save with a record that was reloaded during the save. For example,
 * this user saves a new name while a colleague changes the seats. The reload has the new seats, but
 * still the old name:
 *
 *     loadedBefore  { name: 'Van', seats: 3 }
 *     response      { name: 'Big van', seats: 3 }
 *     loadedNow     { name: 'Van', seats: 5 }
 *     result        { name: 'Big van', seats: 5 }
 *
 * The old name can also be "Red van", if this user has saved that just before (`savedBefore`). With
 * any other name, the reload is newer than the save, and the form uses the reload: "Big van" would be
 * the saved name, and "Blue van" a later change by a colleague.
 */
export function mergeSaveWithReload<Values extends object>({
  response,
  savedFieldNames,
  loadedBefore,
  loadedNow,
  savedBefore,
}: SaveAndReload<Values>): RecordOverride<Values> {
  const isReloadOlderThanSave = savedFieldNames.some((name) => {
    const hasOldValue =
      hasSameValue(name, loadedNow, loadedBefore) || hasSameValue(name, loadedNow, savedBefore)
    return hasOldValue && !hasSameValue(name, response, loadedNow)
  })
  const changedByResponse = Object.keys(getChangedFields(response, loadedBefore))
  const changesByOthers = omitFields(getChangedFields(loadedNow, loadedBefore), [
    ...savedFieldNames,
    ...changedByResponse,
  ])
  return {
    record: { ...response, ...changesByOthers },
    // After a newer reload, `loadedBefore` ends the override immediately, because it differs from the
    // loaded record. The exception is a `useVersionedForm` whose response has the same values as
    // `loadedBefore`: it is then the loaded record, and the override keeps the changes by others.
    replacedRecord: isReloadOlderThanSave ? loadedNow : loadedBefore,
  }
}

const hasSameValue = <Values extends object>(name: string, one: Values, other: Values) =>
  !(name in getChangedFields(one, other))
