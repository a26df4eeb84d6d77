import { useLayoutEffect, useState } from 'react'
import { createStore, type StoreApi } from 'zustand/vanilla'
import type { KeptForm } from '../context/keptForms.ts'
import { getChangedFields } from './changedFields.ts'
import type { FormOptions } from './form.ts'
import { useDefaultDateUpdate } from './useDefaultDateUpdate.ts'
import { useLatestSavedRecord } from './useLatestSavedRecord.ts'
import { useStore } from './useStore.ts'

/** Holds the saved record of a form and the user's input for it. */
export function useFormValues<Values extends object>(
  loadedRecord: Values,
  todayFieldName: FormOptions<Values>['today'],
  keptForm: KeptForm | undefined,
) {
  const inputStore = useInputStore<Values>(keptForm)
  const input = useStore(inputStore)
  const hasInput = Object.keys(input).length > 0
  const { savedRecord, handleSaved, replaceRecord } = useLatestSavedRecord(loadedRecord)
  useDefaultDateUpdate({ record: savedRecord, todayFieldName, hasInput, replaceRecord })
  const inputToSave = getChangedFields(input, savedRecord)
  return {
    /** Holds `input`. It is already current before the next render. */
    inputStore,
    /**
     * The unsaved input. Contains only the fields that the user has changed. During a save, it also
     * keeps a field that the user changes back to its old value, because the save is about to
     * replace that value.
     */
    input,
    /** The fields of `input` that differ from `savedRecord`. */
    inputToSave,
    /** Removes fields that are back at their saved value from `input`. Don't call it during a save. */
    removeUnchangedInput() {
      const hasUnchangedInput = Object.keys(inputToSave).length < Object.keys(input).length
      if (hasUnchangedInput) inputStore.setState(inputToSave, true)
    },
    hasInput,
    /** The record as it is stored. */
    savedRecord,
    handleSaved,
    /** What the form displays. */
    values: { ...savedRecord, ...input },
  }
}

/** The store is lost when the form unmounts, unless `keptForm` holds it. */
function useInputStore<Values extends object>(keptForm?: KeptForm) {
  const [ownStore] = useState(() => createStore<object>(() => ({})))
  useLayoutEffect(() => keptForm?.markShown(), [keptForm])
  return (keptForm?.store ?? ownStore) as StoreApi<Partial<Values>>
}
