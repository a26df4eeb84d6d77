import {
  useFailureAlertAfterLeaving,
  usePoll,
  type Action,
  type Loaded,
} from '../../../kit/data/index.ts'
import { ErrorNotices, Spinner } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isMeetingProcessing, type Meeting, type MeetingDetails } from '../meetings.ts'
import { AddAudioSection } from '../recorder/AddAudioSection.tsx'
import { MeetingDetailsCard } from './MeetingDetailsCard.tsx'
import { RecordingCard } from './RecordingCard.tsx'
import { Notes, MeetingResults } from './MeetingResults.tsx'
import { MeetingTranscript } from './MeetingTranscript.tsx'

interface MeetingViewProps {
  details: MeetingDetails
  meetingLoad: Loaded<MeetingDetails>
  /** Runs the actions of the panel. Only one of them can run at a time. */
  panelAction: Action
  /**
   * Whether a change is being saved or the service is processing the meeting. Buttons that change
   * the meeting are then disabled.
   */
  isWorking: boolean
  /** Maximum size of a recording in bytes, or 0 if it's unknown. */
  maxRecordingBytes: number
  retentionDays: number
  /**
   * Returns whether the user can leave the meeting. During a recording, returns false and shows a
   * message.
   */
  checkCanLeave: () => boolean
  onDeleted: () => void
}

/** An opened meeting with its recording, results and transcript. */
export function MeetingView(props: MeetingViewProps) {
  const { details, meetingLoad, panelAction, isWorking, maxRecordingBytes } = props
  const { meeting, segments } = details
  const action = useMeetingAction(panelAction, meeting)
  const isBeingProcessed = isMeetingProcessing(meeting)
  usePoll(() => meetingLoad.refreshInBackground(), {
    everyMs: 3000,
    enabled: isBeingProcessed,
  })
  return (
    <>
      <MeetingDetailsCard
        meeting={meeting}
        meetingLoad={meetingLoad}
        action={action}
        isWorking={isWorking}
        checkCanLeave={props.checkCanLeave}
        onDeleted={props.onDeleted}
      />
      <AddAudioSection
        meetingId={meeting.id}
        canAddRecording={!meeting.audio_path && meeting.status === 'draft'}
        isWorking={isWorking}
        maxRecordingBytes={maxRecordingBytes}
      />
      {meeting.audio_path && (
        <RecordingCard
          details={details}
          meetingLoad={meetingLoad}
          action={action}
          isWorking={isWorking}
          retentionDays={props.retentionDays}
        />
      )}
      <ErrorNotices actionRunner={panelAction} />
      {/* While the service is processing the meeting, `RecordingCard` shows the progress. */}
      {isWorking && !isBeingProcessed && (
        <p className="qv-meeting-working" role="status">
          <Spinner /> Processing... this may take a moment for longer recordings.
        </p>
      )}
      <MeetingResults meeting={meeting} />
      {segments.length > 0 && (
        <MeetingTranscript meetingId={meeting.id} segments={segments} meetingLoad={meetingLoad} />
      )}
      <Notes meeting={meeting} />
    </>
  )
}

export type MeetingAction = ReturnType<typeof useMeetingAction>

/**
 * Runs the actions of one meeting. If an action fails after the user has opened another meeting,
 * the error appears in an alert, and not in the other meeting.
 */
function useMeetingAction(panelAction: Action, { title }: Meeting) {
  const alertIfLeft = useFailureAlertAfterLeaving()
  return {
    isBusy: panelAction.isBusy,
    run: (name: string, work: () => Promise<void>) =>
      panelAction.run(name, async () => {
        try {
          await work()
        } catch (failure) {
          if (!alertIfLeft(`${title}: ${getErrorMessage(failure)}`)) throw failure
        }
      }),
  }
}
