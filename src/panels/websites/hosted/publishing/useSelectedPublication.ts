import { useState } from 'react'
import { useUnsavedInputTracker } from '../../../../kit/context/index.ts'
import { isContentKind } from '../editor/content.ts'
import type { OpenedRecord } from '../workspace/sections.ts'
import type { PublishingEntry } from './calendar.ts'

/** Holds the planned publication that the user has selected in the calendar. A card shows it. */
export function useSelectedPublication(openRecord: (record: OpenedRecord) => void) {
  const [publication, setPublication] = useState<PublishingEntry | null>(null)
  /** Tracks unsaved input in the card, for example a new date. */
  const unsavedInput = useUnsavedInputTracker()
  const confirmLeave = (leave: () => void) =>
    unsavedInput.confirmLeave(leave, 'Discard unsaved changes?')

  /** Opens the card of a calendar entry, its article or event, or both. */
  function showEntry(entry: PublishingEntry) {
    // Copy the entry, so that selecting it again also changes the state and scrolls its card into
    // view.
    setPublication(hasCard(entry) ? { ...entry } : null)
    const closeCard = () =>
      setPublication((now) => (now?.occurrence_id === entry.occurrence_id ? null : now))
    const record = getRecordOfEntry(entry, closeCard)
    if (record) openRecord(record)
  }

  return {
    publication,
    unsavedInput,
    openEntry(entry: PublishingEntry) {
      const isCardOpen = publication?.occurrence_id === entry.occurrence_id
      // If the card is already open, it stays open and keeps unsaved input.
      if (isCardOpen) showEntry(entry)
      else confirmLeave(() => showEntry(entry))
    },
    close: () => setPublication(null),
    /** Asks about unsaved input in the card, closes it, and then calls `onClosed`. */
    confirmAndClose: (onClosed?: () => void) =>
      confirmLeave(() => {
        setPublication(null)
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
