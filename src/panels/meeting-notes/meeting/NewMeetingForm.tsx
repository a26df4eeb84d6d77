import { useRef } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import { FieldGrid, FormFooter, Section } from '../../../kit/ui/index.ts'
import { NEW_MEETING, type MeetingId } from '../meetings.ts'
import { createMeeting, saveMeeting } from '../requests.ts'
import { MeetingFormFields } from './MeetingFormFields.tsx'

interface NewMeetingProps {
  /** Whether the form is disabled, because another change is being saved. */
  disabled: boolean
  onCreated: (id: MeetingId) => void
}

export function NewMeetingForm({ disabled, onCreated }: NewMeetingProps) {
  /**
   * Set once the meeting was created. If the user has typed more during that request, the form
   * stays open, and the next save updates this meeting.
   */
  const createdId = useRef<MeetingId>(null)
  const form = useForm(
    NEW_MEETING,
    async (values) => {
      if (createdId.current === null) createdId.current = (await createMeeting(values)).id
      else await saveMeeting(createdId.current, values)
      return values
    },
    {
      // Only the first save creates a meeting.
      createsRecord: false,
      onSaved: () => {
        if (createdId.current !== null) onCreated(createdId.current)
      },
    },
  )
  return (
    <form onSubmit={form.submit}>
      <MeetingFormFields
        form={form}
        prefix="new"
        wrapOptionalFields={(fields) => (
          <Section title="Client, attendees & notes" isCollapsedOnPhone toolGroup="work">
            <FieldGrid columns={2}>{fields}</FieldGrid>
          </Section>
        )}
      />
      <FormFooter
        form={form}
        saveLabel={form.saving ? 'Creating...' : 'Create Meeting'}
        canSave={form.values.title.trim() !== '' && !disabled}
      />
    </form>
  )
}
