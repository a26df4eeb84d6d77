import { useState } from 'react'
import { useUnsavedInputTracker } from '../../../../kit/context/index.ts'
import { isContentKind } from '../editor/content.ts'
import type { OpenedRecord } from '../workspace/sections.ts'
import type { PublishingEntry } from './calendar.ts'

/** Holds the calendar entry that the user has selected, as long as a card shows it. */
export function useSelectedEntry(openRecord: (record: OpenedRecord) => void) {
  const [selectedEntry, setSelectedEntry] = useState<PublishingEntry | null>(null)
  /** Tracks unsaved input in the card, for example a new date. */
  const unsavedInput = useUnsavedInputTracker()
  const confirmLeave = (leave: () => void) =>
    unsavedInput.confirmLeave(leave, 'Discard unsaved changes?')

  /** Opens the card of a calendar entry, its article or event, or both. */
  function showEntry(entry: PublishingEntry) {
    // Copy the entry, so that selecting it again also changes the state and scrolls its card into
    // view.
    setSelectedEntry(hasCard(entry) ? { ...entry } : null)
    // The card has nothing left to show once the user has approved the article or event.
    const closeCard = () =>
      setSelectedEntry((now) => (now?.occurrence_id === entry.occurrence_id ? null : now))
    const record = getRecordOfEntry(entry, closeCard)
    if (record) openRecord(record)
  }

  return {
    entry: selectedEntry,
    unsavedInput,
    select(entry: PublishingEntry) {
      const isAlreadySelected = selectedEntry?.occurrence_id === entry.occurrence_id
      // The card of the same entry keeps its unsaved input, and only scrolls into view.
      if (isAlreadySelected) showEntry(entry)
      else confirmLeave(() => showEntry(entry))
    },
    close: () => setSelectedEntry(null),
    /** Asks about unsaved input in the card, closes it, and then calls `onClosed`. */
    confirmAndClose: (onClosed?: () => void) =>
      confirmLeave(() => {
        setSelectedEntry(null)
        onClosed?.()
      }),
  }
}

/**
 * Returns whether a calendar entry has a card: an automation has planned it, and its article or
 * event isn't written yet, isn't published yet, or has failed.
 */
const hasCard = ({ occurrence_id, record_id, status, error_message }: PublishingEntry): boolean =>
  occurrence_id !== null && (record_id === null || status === 'planned' || error_message !== '')

/**
 * Returns the article or event of a calendar entry, or null if it isn't written yet. `onApproved` is
 * called when the user has approved its publication.
 */
function getRecordOfEntry(entry: PublishingEntry, onApproved: () => void): OpenedRecord | null {
  const { occurrence_id: occurrenceId, record_id: id, resource: section, status } = entry
  if (id === null || !isContentKind(section)) return null
  const needsApproval = occurrenceId !== null && status === 'awaiting_approval'
  return { section, id, ...(needsApproval && { approval: { occurrenceId, onApproved } }) }
}
