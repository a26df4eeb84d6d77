import { useRef, useState } from 'react'
import { getBlankExpenseDraft, type EntryDraft } from '../expenses.ts'

/**
 * Initial values of the form for a new expense or income. The form starts with the type, category
 * and date of the previous entry.
 */
export function useNewEntryDefaults() {
  const [initialEntry, setInitialEntry] = useState(getBlankExpenseDraft)
  const lastAddedOn = useRef(initialEntry.transaction_date)
  return {
    initialEntry,
    /** Call this before the form opens. On a new day, it starts with today's date again. */
    updateDate() {
      const { transaction_date: today } = getBlankExpenseDraft()
      if (today !== lastAddedOn.current)
        setInitialEntry({ ...initialEntry, transaction_date: today })
      lastAddedOn.current = today
    },
    /** Returns the initial values of the next entry after this one was added. */
    continueAfter({ type, category, transaction_date }: EntryDraft): EntryDraft {
      const nextEntry = { ...getBlankExpenseDraft(), type, category, transaction_date }
      setInitialEntry(nextEntry)
      return nextEntry
    },
  }
}
