/*
 * Shows a stored recording with its facts, download and progress, and offers the actions that the
 * meeting's status allows. Transcribing and analyzing share one path, which sends the request and
 * then writes the expected status into the loaded meeting, so that the progress appears without
 * waiting for a reload. If the request fails, the meeting's current status decides whether the
 * error is reported. Clearing asks the user first and reloads the meeting afterwards.
 */
import type { Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  HintText,
  Notice,
  ProgressBar,
  Section,
  ServiceDownload,
  Spinner,
  Toolbar,
} from '../../../kit/ui/index.ts'
import {
  formatMeetingDuration,
  formatFileSizeIfKnown,
  isMeetingProcessing,
  getTranscriptionProgress,
  getAllowedRecordingActions,
  type Meeting,
  type MeetingDetails,
} from '../meetings.ts'
import {
  getMeetingAudioPath,
  clearRecording,
  requestAnalysis,
  requestTranscription,
} from '../requests.ts'
import type { MeetingAction } from './MeetingView.tsx'

const CLEAR_QUESTION =
  'Remove the recording and transcript? The meeting will reset to draft so you can record again.'

interface RecordingCardProps {
  details: MeetingDetails
  meetingLoad: Loaded<MeetingDetails>
  action: MeetingAction
  isWorking: boolean
  retentionDays: number
}

/** The stored recording of a meeting, with the progress of its transcription and analysis. */
export function RecordingCard(props: RecordingCardProps) {
  const { details, meetingLoad, action, isWorking, retentionDays } = props
  const { meeting, segments } = details
  const { id, status, error_message } = meeting
  // Depends on the transcript as well as the status. A failed meeting without lines can be
  // transcribed again, and one with lines can be analyzed again.
  const allowed = getAllowedRecordingActions(meeting, segments.length > 0)

  async function reloadAndCheckIfProcessing(): Promise<boolean> {
    // If the latest status can't be loaded, check the one that is displayed.
    await meetingLoad.refreshInBackground().catch(() => {})
    // `meeting` in this closure is still the one from the render in which the button was pressed,
    // so the status has to be read from the loaded data.
    const latestDetails = await meetingLoad.waitForData()
    return isMeetingProcessing(latestDetails.meeting)
  }

  /**
   * Sends a request that makes the service process the recording. Once it has succeeded, shows
   * `newStatus` until the meeting's next status is loaded.
   */
  const startRecordingProcessing = (
    actionName: string,
    sendRequest: () => Promise<unknown>,
    newStatus: Partial<Meeting>,
  ) =>
    void action.run(actionName, async () => {
      // If the meeting turns out to be processing, the early return also skips the status change
      // below. Otherwise a step that has just been loaded would be set back to the one in
      // `newStatus`.
      try {
        await sendRequest()
      } catch (failure) {
        // The service may have received the request even though its response was lost. Then show
        // the progress instead of the error.
        if (await reloadAndCheckIfProcessing()) return
        // Passes the failure on to the action runner, and leaves the displayed status unchanged.
        throw failure
      }
      // Changes only the given fields of the current data. After “Transcribe”, the card shows
      // “Queued...” at 5 percent. The new status also turns on the polling in `MeetingView`, which
      // brings in the later steps.
      meetingLoad.setData((current) => ({
        ...current,
        meeting: { ...current.meeting, ...newStatus },
      }))
    })
  // Declining the question ends here without a request. The reload runs only after the recording
  // was cleared, and is part of the same action, so a failed reload is reported as a failure of
  // “clear”.
  const confirmAndClearRecording = () => {
    if (!confirmAction(CLEAR_QUESTION)) return
    void action.run('clear', async () => {
      await clearRecording(id)
      await meetingLoad.reload()
    })
  }
  return (
    <Section
      title="Recording & downloads"
      isCollapsedOnPhone
      toolGroup="work"
      initiallyOpen={status !== 'complete'}
    >
      <div className="qv-meeting-recording qv-shape-container">
        <p>
          <strong>{meeting.audio_original_name}</strong>
          {[
            formatFileSizeIfKnown(meeting.audio_size_bytes),
            formatMeetingDuration(meeting.duration_seconds),
          ]
            .filter(Boolean)
            .map((fact) => ` (${fact})`)}
        </p>
        {status === 'complete' && (
          <HintText>
            Audio will be removed after {retentionDays} days. Download to keep a copy.
          </HintText>
        )}
        <RecordingProcessingProgress meeting={meeting} />
        <Toolbar>
          <ServiceDownload size="small" href={getMeetingAudioPath(id)}>
            Download
          </ServiceDownload>
          {allowed.transcribe && (
            <Button
              size="small"
              tone="primary"
              disabled={isWorking}
              onClick={() =>
                startRecordingProcessing('transcribe', () => requestTranscription(id), {
                  status: 'transcribing',
                  progress_step: 'queued',
                })
              }
            >
              {isWorking ? 'Working...' : 'Transcribe'}
            </Button>
          )}
          {allowed.analyze && (
            <Button
              size="small"
              tone="primary"
              disabled={isWorking}
              onClick={() =>
                startRecordingProcessing('analyze', () => requestAnalysis(id), {
                  status: 'analyzing',
                  progress_step: 'analyzing',
                })
              }
            >
              {isWorking ? 'Analyzing...' : 'Analyze with AI'}
            </Button>
          )}
          {allowed.clear && (
            <Button
              size="small"
              tone="quiet"
              disabled={isWorking}
              onClick={confirmAndClearRecording}
            >
              Clear Recording
            </Button>
          )}
        </Toolbar>
        {status === 'failed' && error_message && <Notice tone="error">{error_message}</Notice>}
      </div>
    </Section>
  )
}

function RecordingProcessingProgress({ meeting }: { meeting: Meeting }) {
  // An analysis reports no percentage, so it gets a spinner without a progress bar.
  if (meeting.status === 'analyzing')
    return (
      <p className="qv-meeting-working" role="status">
        <Spinner /> Quorvin is analyzing the complete transcript...
      </p>
    )
  if (meeting.status !== 'transcribing') return null
  // An empty step counts as queued, and an unknown one gives “Processing...” with 10 percent, so
  // the bar has a value in either case.
  const { label, percent } = getTranscriptionProgress(meeting)
  return (
    <>
      <p className="qv-meeting-working" role="status">
        <Spinner /> {label}
      </p>
      <ProgressBar label="Transcription" value={percent} text={label} />
    </>
  )
}
