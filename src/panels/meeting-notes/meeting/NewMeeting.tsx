/*
 * Shows the form for a new meeting and reports the meeting's id after a save. The first successful
 * save creates the meeting and keeps its id in a ref, so that a later save from the same form
 * updates that meeting instead of creating a second one.
 */
import { useRef } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import { FieldGrid, FormFooter, Section } from '../../../kit/ui/index.ts'
import { createMeeting, NEW_MEETING, saveMeeting, type MeetingId } from '../meetings.ts'
import { MeetingFields } from './MeetingFields.tsx'

interface NewMeetingProps {
  /** Whether another write is running. */
  disabled: boolean
  onCreated: (id: MeetingId) => void
}

export function NewMeeting({ disabled, onCreated }: NewMeetingProps) {
  const created = useRef<MeetingId>(null)
  const form = useForm(
    NEW_MEETING,
    async (text) => {
      // The id is stored only once the request has succeeded, so after a failed creation the next
      // save tries to create again.
      if (created.current === null) created.current = (await createMeeting(text)).id
      else await saveMeeting(created.current, text)
      return text
    },
    {
      adds: false,
      onSaved: () => created.current !== null && onCreated(created.current),
    },
  )
  return (
    <form onSubmit={form.submit}>
      <MeetingFields
        form={form}
        prefix="new"
        around={(fields) => (
          <Section title="Client, attendees & notes" bare family="work">
            <FieldGrid columns={2}>{fields}</FieldGrid>
          </Section>
        )}
      />
      <FormFooter
        form={form}
        save={form.saving ? 'Creating...' : 'Create Meeting'}
        canSave={form.values.title.trim() !== '' && !disabled}
      />
    </form>
  )
}
