import type { ReactNode } from 'react'
import type { Form } from '../../../kit/data/index.ts'
import { ListField, TextAreaField, TextField } from '../../../kit/ui/index.ts'
import type { MeetingText } from '../meetings.ts'

interface MeetingFieldsProps {
  form: Form<MeetingText>
  /** What the assistant knows them by: "newTitle" or "editTitle". */
  prefix: 'new' | 'edit'
  /** Around all but the title. */
  around?: (fields: ReactNode) => ReactNode
}

/** A new meeting says what may be left out. */
const LABELS = {
  new: {
    title: 'Meeting Title',
    client: 'Client (optional)',
    attendees: 'Attendees (optional, comma-separated)',
    notes: 'Notes (optional)',
  },
  edit: {
    title: 'Title',
    client: 'Client',
    attendees: 'Attendees (comma-separated)',
    notes: 'Notes',
  },
}

/** What people write about a meeting. */
export function MeetingFields({ form, prefix, around = (fields) => fields }: MeetingFieldsProps) {
  const labels = LABELS[prefix]
  return (
    <>
      <TextField
        label={labels.title}
        aria-label="Meeting title"
        required
        autoFocus
        placeholder="e.g., Q2 Strategy Review"
        {...form.field('title')}
        field={`${prefix}Title`}
      />
      {around(
        <>
          <TextField
            label={labels.client}
            aria-label="Client"
            placeholder={prefix === 'new' ? 'e.g., Acme Corp' : 'Optional'}
            {...form.field('client')}
            field={`${prefix}Client`}
          />
          <ListField
            label={labels.attendees}
            placeholder="e.g., Joan, Tom, Priya"
            {...form.field('attendees')}
            field={`${prefix}Attendees`}
          />
          <TextAreaField
            className="qv-field-wide"
            label={labels.notes}
            aria-label="Notes"
            placeholder="Anything to note before the meeting..."
            {...form.field('notes')}
            field={`${prefix}Notes`}
          />
        </>,
      )}
    </>
  )
}
