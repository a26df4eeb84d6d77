import type { ReactNode } from 'react'
import type { Form } from '../../../kit/data/index.ts'
import { CommaSeparatedField, TextAreaField, TextField } from '../../../kit/ui/index.ts'
import type { MeetingInput } from '../meetings.ts'

interface MeetingFieldsProps {
  form: Form<MeetingInput>
  /**
   * Prefix of the names by which the assistant identifies the form's fields, such as "newTitle" or
   * "editTitle".
   */
  prefix: 'new' | 'edit'
  /** Wraps all fields except the title in another element, such as a collapsible section. */
  wrapOptionalFields?: (fields: ReactNode) => ReactNode
}

/**
 * Labels of the fields in the form for a meeting. For a new meeting, they mention which fields are
 * optional.
 */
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

/** Input fields for the title, client, attendees and notes of a meeting. */
export function MeetingFormFields({
  form,
  prefix,
  wrapOptionalFields = (fields) => fields,
}: MeetingFieldsProps) {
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
        assistantFieldName={`${prefix}Title`}
      />
      {wrapOptionalFields(
        <>
          <TextField
            label={labels.client}
            aria-label="Client"
            placeholder={prefix === 'new' ? 'e.g., Acme Corp' : 'Optional'}
            {...form.field('client')}
            assistantFieldName={`${prefix}Client`}
          />
          <CommaSeparatedField
            label={labels.attendees}
            placeholder="e.g., Joan, Tom, Priya"
            {...form.field('attendees')}
            assistantFieldName={`${prefix}Attendees`}
          />
          <TextAreaField
            className="qv-field-wide"
            label={labels.notes}
            aria-label="Notes"
            placeholder="Anything to note before the meeting..."
            {...form.field('notes')}
            assistantFieldName={`${prefix}Notes`}
          />
        </>,
      )}
    </>
  )
}
