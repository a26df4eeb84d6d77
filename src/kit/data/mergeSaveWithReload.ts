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
  /** The record in the form before the save. Unlike `loadedBefore`, it includes earlier saves. */
  savedBefore: Values
  /** The last record that was loaded before the save. */
  loadedBefore: Values
  /** The latest loaded record. Differs from `loadedBefore` if it was reloaded during the save. */
  loadedNow: Values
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
 */
export function mergeSaveWithReload<Values extends object>({
  response,
  savedFieldNames,
  savedBefore,
  loadedBefore,
  loadedNow,
}: SaveAndReload<Values>): RecordOverride<Values> {
  const reloadedChanges = getChangedFields(loadedNow, loadedBefore)

  // Keep changes by others: fields that only the reload has changed, and not this save.
  const changedByResponse = Object.keys(getChangedFields(response, loadedBefore))
  const changesByOthers = omitFields(reloadedChanges, [...savedFieldNames, ...changedByResponse])

  // The reload is older than the save if a saved field still has its previous value. If the field has
  // a third value, someone else has changed it since.
  const differentFromResponse = getChangedFields(response, loadedNow)
  const differentFromBefore = getChangedFields(loadedNow, savedBefore)
  const hasPreviousValue = (name: string) =>
    !(name in reloadedChanges) || !(name in differentFromBefore)
  const isReloadOutdated = savedFieldNames.some(
    (name) => name in differentFromResponse && hasPreviousValue(name),
  )
  return {
    record: { ...response, ...changesByOthers },
    // If the reload already contains the save, the form should use the reload. It differs from
    // `loadedBefore`, which ends the override immediately.
    replacedRecord: isReloadOutdated ? loadedNow : loadedBefore,
  }
}
