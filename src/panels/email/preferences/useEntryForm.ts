import { useState } from 'react'
import type { EntryListProps } from './EntryListToolbar.tsx'
import type { EntryKind } from './preferences.ts'

interface EntryFormOptions<Entry> {
  kind: EntryKind
  savedEntries: readonly Entry[]
  onEditing: EntryListProps['onEditing']
}

/** Holds which sender rule or priority watch is being added or edited. */
export function useEntryForm<Entry extends { id?: unknown }>({
  kind,
  savedEntries,
  onEditing,
}: EntryFormOptions<Entry>) {
  const [openedEntry, setOpenedEntry] = useState<Entry | null>(null)
  const latestSavedEntry = savedEntries.find(({ id }) => id === openedEntry?.id)
  return {
    /**
     * The entry to pass to the form, or null if the form is closed. This is always the latest saved
     * version, which the form combines with unsaved input.
     */
    editedEntry: latestSavedEntry ?? openedEntry,
    openForm(entry: Entry) {
      setOpenedEntry(entry)
      onEditing(kind)
    },
    closeForm() {
      setOpenedEntry(null)
      onEditing(null)
    },
  }
}
