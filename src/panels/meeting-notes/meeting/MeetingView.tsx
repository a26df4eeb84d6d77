import {
  useFailureAlertAfterLeaving,
  usePoll,
  type Action,
  type Loaded,
} from '../../../kit/data/index.ts'
import { ErrorNotices, Spinner } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isMeetingProcessing, type MeetingDetails } from '../meetings.ts'
import { AddAudioSection } from '../recorder/AddAudioSection.tsx'
import { MeetingDetailsCard } from './MeetingDetailsCard.tsx'
import { RecordingCard } from './RecordingCard.tsx'
import { Notes, MeetingResults } from './MeetingResults.tsx'
import { MeetingTranscript } from './MeetingTranscript.tsx'

export interface MeetingViewProps {
  details: MeetingDetails
  record: Loaded<MeetingDetails>
  /** Runs actions that change a meeting. Only one of them can run at a time. */
  action: Action
  /**
   * Whether a change is being saved or the service is processing the meeting. Buttons that change
   * the meeting are then disabled.
   */
  isWorking: boolean
  /** Maximum size of a recording in bytes, or 0 if it's unknown. */
  limit: number
  retentionDays: number
  /**
   * Returns whether the user can leave the meeting. During a recording, returns false and shows a
   * message.
   */
  checkCanLeave: () => boolean
  onDeleted: () => void
}

/** An opened meeting with its recording, results and transcript. */
export function MeetingView(viewProps: MeetingViewProps) {
  const { details, record, action: panelAction, isWorking, limit } = viewProps
  const { meeting, segments } = details
  const alertIfLeft = useFailureAlertAfterLeaving()
  /**
   * Runs actions for this meeting. If an action fails after the user has opened another meeting,
   * the error appears in an alert, and not in the other meeting.
   */
  const action: Action = {
    ...panelAction,
    run: (name, ...args) =>
      panelAction.run(name, async () => {
        // The work is the last argument. It may come after the title of a record.
        const work = args.length === 1 ? args[0] : args[1]
        try {
          await work()
        } catch (failure) {
          if (!alertIfLeft(`${meeting.title}: ${getErrorMessage(failure)}`)) throw failure
        }
      }),
  }
  const props = { ...viewProps, action }
  const isBeingProcessed = isMeetingProcessing(meeting)
  usePoll(() => record.refreshInBackground(() => true), {
    everyMs: 3000,
    enabled: isBeingProcessed,
  })
  return (
    <>
      <MeetingDetailsCard {...props} />
      <AddAudioSection
        meetingId={meeting.id}
        isRecordingMissing={!meeting.audio_path && meeting.status === 'draft'}
        isWorking={isWorking}
        limit={limit}
      />
      {meeting.audio_path && <RecordingCard {...props} />}
      <ErrorNotices actionRunner={action} />
      {isWorking && !isBeingProcessed && (
        <p className="qv-meeting-working" role="status">
          <Spinner /> Processing... this may take a moment for longer recordings.
        </p>
      )}
      <MeetingResults meeting={meeting} />
      {segments.length > 0 && (
        <MeetingTranscript meetingId={meeting.id} segments={segments} record={record} />
      )}
      <Notes meeting={meeting} />
    </>
  )
}
