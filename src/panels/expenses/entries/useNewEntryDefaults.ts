import { useRef, useState } from 'react'
import { getBlankExpenseDraft, type EntryDraft } from '../expenses.ts'

/**
 * Initial values of the form for a new expense or income. The form starts with the type, category
 * and date of the previous entry.
 */
export function useNewEntryDefaults() {
  const [initialValues, setInitialValues] = useState(getBlankExpenseDraft)
  const lastOpenedOn = useRef(initialValues.transaction_date)
  return {
    initialValues,
    /** Call this before the form opens. On a new day, it starts with today's date again. */
    updateDate() {
      const { transaction_date: today } = getBlankExpenseDraft()
      if (today !== lastOpenedOn.current)
        setInitialValues({ ...initialValues, transaction_date: today })
      lastOpenedOn.current = today
    },
    /**
     * Remembers the type, category, and date of an entry that was just added, and returns the
     * initial values of the next one.
     */
    rememberAndGetNext({ type, category, transaction_date }: EntryDraft): EntryDraft {
      const nextEntry = { ...getBlankExpenseDraft(), type, category, transaction_date }
      setInitialValues(nextEntry)
      return nextEntry
    },
  }
}

export type NewEntryDefaults = ReturnType<typeof useNewEntryDefaults>
