/*
 * Shows the notes that haven't been dismissed yet. Dismissing one returns the new list of
 * dismissed IDs, which becomes the state and so removes the note from view.
 */
import { useState } from 'react'
import { Notice, Section } from '../../../kit/ui/index.ts'
import { formatObservedAt } from '../format.ts'
import { dismissFinanceNote, loadDismissedNoteIds } from '../dismissedNotes.ts'
import type { FinanceAttention } from '../finance.ts'

interface FinanceNotesProps {
  notes: FinanceAttention['information_notes']
  timeZone: string
}

/** Information that the user can dismiss on this device. */
export function FinanceNotes({ notes, timeZone }: FinanceNotesProps) {
  // The function is passed without calling it, so React uses it for the initial state instead of
  // loading the IDs on each render.
  const [dismissedIds, setDismissedIds] = useState(loadDismissedNoteIds)
  const visibleNotes = notes.filter(({ note_id }) => !dismissedIds.includes(note_id))
  // Checks the filtered list, so the section disappears along with its last note.
  if (visibleNotes.length === 0) return null
  return (
    <Section
      title="Good to know"
      count={visibleNotes.length}
      toolGroup="finance"
      collapsible="phone"
      hidesTitleFromAssistant
    >
      {visibleNotes.map((note) => (
        <Notice
          key={note.note_id}
          dismissLabel="Dismiss finance note"
          onDismiss={() => setDismissedIds(dismissFinanceNote(dismissedIds, note.note_id))}
        >
          <strong>{note.title}</strong>
          <p>{note.message}</p>
          {note.observed_at && <small>{formatObservedAt(note.observed_at, timeZone)}</small>}
        </Notice>
      ))}
    </Section>
  )
}
