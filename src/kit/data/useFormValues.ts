import { useLayoutEffect, useState } from 'react'
import { createStore, type StoreApi } from 'zustand/vanilla'
import type { KeptForm } from '../context/keptForms.ts'
import { getChangedFields } from './changedFields.ts'
import type { FormOptions } from './form.ts'
import { useLatestSavedRecord } from './useLatestSavedRecord.ts'
import { useStore } from './useStore.ts'

/** Holds the saved record of a form and the user's input for it. */
export function useFormValues<Values extends object>(
  loadedRecord: Values,
  today: FormOptions<Values>['today'],
  keptForm: KeptForm | undefined,
) {
  const inputStore = useInputStore<Values>(keptForm)
  const input = useStore(inputStore)
  const hasInput = Object.keys(input).length > 0
  const [saved, setSaved] = useLatestSavedRecord(loadedRecord, today, hasInput)
  return {
    /** Holds `input`. It is already current before the next render. */
    inputStore,
    /** The unsaved input. Contains only the fields that the user has changed. */
    input,
    /** The record as it is stored. */
    saved,
    setSaved,
    /** What the form displays. */
    values: { ...saved, ...input },
    /**
     * The part of `input` that differs from `saved`. During a save, `input` can also contain a field
     * that was changed back to its saved value. It still counts as unsaved, because the save is
     * about to change the saved value.
     */
    changed: getChangedFields(input, saved),
  }
}

/** The store is lost when the form unmounts, unless `keptForm` holds it. */
function useInputStore<Values extends object>(keptForm?: KeptForm) {
  const [ownStore] = useState(() => createStore<object>(() => ({})))
  useLayoutEffect(() => keptForm?.markShown(), [keptForm])
  return (keptForm?.store ?? ownStore) as StoreApi<Partial<Values>>
}
