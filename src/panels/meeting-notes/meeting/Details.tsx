import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { patchLatest, useForm } from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  EditForm,
  Facts,
  IconButton,
  Section,
  ServiceDownload,
} from '../../../kit/ui/index.ts'
import {
  deleteMeeting,
  exportPath,
  formatMeetingDate,
  formatMeetingDuration,
  isProcessing,
  saveMeeting,
  textOf,
} from '../meetings.ts'
import { MeetingFields } from './MeetingFields.tsx'
import type { MeetingViewProps } from './MeetingView.tsx'

/** The date and attendees of a meeting, with the actions for the whole meeting. */
export function Details(props: MeetingViewProps) {
  const { whole, action, isWorking, confirmLeave, onDeleted } = props
  const { meeting } = whole
  // The actions stay enabled during a transcription, in case it never ends.
  const disabled = isWorking && !isProcessing(meeting)
  const [isEditing, setEditing] = useState(false)
  const remove = () => {
    if (!confirmLeave() || !confirmAction('Delete this meeting and its transcript?')) return
    void action.run('delete', async () => {
      await deleteMeeting(meeting.id)
      onDeleted()
    })
  }
  return (
    <Section title="Meeting details & actions" bare family="work">
      {isEditing ? (
        <Editor {...props} onClose={() => setEditing(false)} />
      ) : (
        <div className="qv-meeting-details">
          <div>
            <p>
              {[
                formatMeetingDate(meeting.meeting_date),
                formatMeetingDuration(meeting.duration_seconds),
              ]
                .filter(Boolean)
                .join(' · ')}
            </p>
            <Facts
              facts={[
                ['Client:', meeting.client_name],
                ['Attendees:', meeting.attendees.join(', ')],
              ]}
            />
          </div>
          <div>
            <Button size="small" icon="edit" disabled={disabled} onClick={() => setEditing(true)}>
              Edit
            </Button>
            {meeting.status === 'complete' && (
              <ServiceDownload size="small" href={exportPath(meeting.id)}>
                Export
              </ServiceDownload>
            )}
            <IconButton
              icon="delete"
              label="Delete meeting"
              busy={action.isBusy('delete')}
              disabled={disabled}
              onClick={remove}
            />
          </div>
        </div>
      )}
    </Section>
  )
}

function Editor({ whole, record, onClose }: MeetingViewProps & { onClose: () => void }) {
  const { meeting } = whole
  const form = useForm(
    textOf(meeting),
    async (text, changed) => {
      await patchLatest(
        async () => {
          await record.refresh(() => true)
          return textOf((await record.current()).meeting)
        },
        changed,
        (whole) => saveMeeting(meeting.id, whole),
      )
      await record.reload()
      return text
    },
    { onSaved: onClose },
  )
  usePanelAdapter({ dirty: true })
  return (
    <EditForm
      form={form}
      label="Edit meeting"
      save={form.saving ? 'Saving...' : 'Save'}
      canSave={form.values.title.trim() !== ''}
      onCancel={onClose}
    >
      <MeetingFields form={form} prefix="edit" />
    </EditForm>
  )
}
