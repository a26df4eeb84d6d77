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

/** What people write about a meeting. */
export function MeetingFields({ form, prefix, around = (fields) => fields }: MeetingFieldsProps) {
  return (
    <>
      <TextField
        label="Meeting title"
        required
        autoFocus
        placeholder="e.g., Q2 Strategy Review"
        {...form.field('title')}
        field={`${prefix}Title`}
      />
      {around(
        <>
          <TextField
            label="Client"
            placeholder="e.g., Acme Corp"
            {...form.field('client')}
            field={`${prefix}Client`}
          />
          <ListField
            label="Attendees"
            help="With commas between them"
            placeholder="e.g., Joan, Tom, Priya"
            {...form.field('attendees')}
            field={`${prefix}Attendees`}
          />
          <TextAreaField
            className="qv-field-wide"
            label="Notes"
            placeholder="Anything to note before the meeting..."
            {...form.field('notes')}
            field={`${prefix}Notes`}
          />
        </>,
      )}
    </>
  )
}
