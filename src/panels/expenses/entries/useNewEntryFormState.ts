import { useRef, useState } from 'react'
import { useKeptForms } from '../../../kit/context/index.ts'
import { formatLocalIsoDate } from '../../../lib/time.ts'
import { getBlankExpenseDraft, type EntryDraft } from '../expenses.ts'

const getToday = () => formatLocalIsoDate(new Date())

/**
 * State of the form for a new expense or income that is kept while the form is closed: its unsaved
 * input, and the initial values of the next entry.
 */
export function useNewEntryFormState() {
  const inputCache = useKeptForms()
  const [initialValues, setInitialValues] = useState(getBlankExpenseDraft)
  const lastKnownToday = useRef(initialValues.transaction_date)
  return {
    keptForm: inputCache.getOrCreate('new entry'),
    initialValues,
    /** Call this before the form opens. On a new day, it starts with today's date again. */
    resetDateOnNewDay() {
      const today = getToday()
      if (today !== lastKnownToday.current)
        setInitialValues({ ...initialValues, transaction_date: today })
      lastKnownToday.current = today
    },
    /** Call this after an entry was added. Returns the initial values of the next one. */
    startNextEntry({ type, category, transaction_date }: EntryDraft): EntryDraft {
      const nextEntry = { ...getBlankExpenseDraft(), type, category, transaction_date }
      setInitialValues(nextEntry)
      return nextEntry
    },
  }
}

export type NewEntryFormState = ReturnType<typeof useNewEntryFormState>
