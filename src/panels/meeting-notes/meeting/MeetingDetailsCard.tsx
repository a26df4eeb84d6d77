import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { patchLatestRecord, useForm, type Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  EditForm,
  DetailList,
  IconButton,
  Section,
  ServiceDownload,
} from '../../../kit/ui/index.ts'
import {
  formatMeetingDate,
  formatMeetingDuration,
  isMeetingProcessing,
  toMeetingFormValues,
  type Meeting,
  type MeetingDetails,
} from '../meetings.ts'
import { deleteMeeting, getMeetingExportPath, saveMeeting } from '../requests.ts'
import { MeetingFormFields } from './MeetingFormFields.tsx'
import type { MeetingAction } from './MeetingView.tsx'

interface MeetingDetailsCardProps {
  meeting: Meeting
  meetingLoad: Loaded<MeetingDetails>
  action: MeetingAction
  /** Whether a change is being saved or the service is processing the meeting. */
  isWorking: boolean
  checkCanLeave: () => boolean
  onDeleted: () => void
}

/** The date and attendees of a meeting, with the actions for the whole meeting. */
export function MeetingDetailsCard(props: MeetingDetailsCardProps) {
  const { meeting, meetingLoad, action, isWorking, checkCanLeave, onDeleted } = props
  // Keep the buttons for editing and deleting the meeting enabled while the service is processing it,
  // in case this never ends.
  const disabled = isWorking && !isMeetingProcessing(meeting)
  const [isEditing, setEditing] = useState(false)
  const confirmAndDeleteMeeting = () => {
    if (!checkCanLeave() || !confirmAction('Delete this meeting and its transcript?')) return
    void action.run('delete', async () => {
      await deleteMeeting(meeting.id)
      onDeleted()
    })
  }
  return (
    <Section title="Meeting details & actions" isCollapsedOnPhone toolGroup="work">
      {isEditing ? (
        <MeetingEditForm
          meeting={meeting}
          meetingLoad={meetingLoad}
          onClose={() => setEditing(false)}
        />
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
            <DetailList
              details={[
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
              <ServiceDownload size="small" href={getMeetingExportPath(meeting.id)}>
                Export
              </ServiceDownload>
            )}
            <IconButton
              icon="delete"
              label="Delete meeting"
              busy={action.isBusy('delete')}
              disabled={disabled}
              onClick={confirmAndDeleteMeeting}
            />
          </div>
        </div>
      )}
    </Section>
  )
}

interface MeetingEditFormProps {
  meeting: Meeting
  meetingLoad: Loaded<MeetingDetails>
  onClose: () => void
}

function MeetingEditForm({ meeting, meetingLoad, onClose }: MeetingEditFormProps) {
  const loadLatestValues = async () => {
    // Unlike `reload`, this rejects if it fails, so that nothing is saved.
    await meetingLoad.refreshInBackground()
    const latestDetails = await meetingLoad.waitForData()
    return toMeetingFormValues(latestDetails.meeting)
  }
  const form = useForm(
    toMeetingFormValues(meeting),
    async (values, changed) => {
      await patchLatestRecord({
        loadLatest: loadLatestValues,
        changes: changed,
        save: (latestValues) => saveMeeting(meeting.id, latestValues),
      })
      await meetingLoad.reload()
      return values
    },
    { onSaved: onClose },
  )
  usePanelAdapter({ dirty: true })
  return (
    <EditForm
      form={form}
      label="Edit meeting"
      saveLabel={form.saving ? 'Saving...' : 'Save'}
      canSave={form.values.title.trim() !== ''}
      onCancel={onClose}
    >
      <MeetingFormFields form={form} prefix="edit" />
    </EditForm>
  )
}
