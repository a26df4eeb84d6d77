import { useForm } from '../../../kit/data/index.ts'
import { FieldGrid, FormFooter, WorkSection } from '../../../kit/ui/index.ts'
import { createMeeting, NEW_MEETING, type MeetingId } from '../meetings.ts'
import { MeetingFields } from './MeetingFields.tsx'

interface NewMeetingProps {
  /** Something else is being written. */
  disabled: boolean
  onCreated: (id: MeetingId) => void
}

export function NewMeeting({ disabled, onCreated }: NewMeetingProps) {
  const form = useForm(NEW_MEETING, async (text) => {
    const { id } = await createMeeting(text)
    onCreated(id)
  })
  return (
    <form onSubmit={form.submit}>
      <MeetingFields
        form={form}
        prefix="new"
        around={(fields) => (
          <WorkSection title="Client, attendees & notes">
            <FieldGrid columns={2}>{fields}</FieldGrid>
          </WorkSection>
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
