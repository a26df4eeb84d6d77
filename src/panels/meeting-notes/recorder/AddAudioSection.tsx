/*
 * Offers recording or uploading audio for a meeting, and keeps a recording that isn't uploaded yet
 * within reach. The state lives in the shared `recorder` store and not in these components, which
 * read it and call the recorder's methods. A recording moves through the phases of that store, and
 * while audio is pending, the section shows buttons to retry the upload, save a copy or discard
 * it. Starting something new is blocked until the recorder is idle and nothing is pending.
 */
import { Mic, Square } from 'lucide-react'
import { useActionRunner, useClock, useStore } from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  ErrorNotices,
  SelectFilesButton,
  HintText,
  Notice,
  ActionError,
  downloadOrShareBlob,
  Toolbar,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { formatTimerDuration } from '../../../lib/time.ts'
import { formatFileSizeIfKnown, type MeetingId } from '../meetings.ts'
import type { PendingRecording } from './createMeetingRecorder.ts'
import { recorder } from './recorder.ts'

interface AddAudioProps {
  meetingId: MeetingId
  /** False if the meeting already has a recording, or can't be displayed. */
  canAddRecording: boolean
  isWorking: boolean
  /** Maximum size of a recording in bytes, or 0 if it's unknown. */
  maxRecordingBytes: number
}

/**
 * Lists file extensions next to the media types, for files whose type the system doesn't know.
 * Browsers use this to filter the file dialog, and it doesn't check the content.
 */
const ACCEPTED = 'audio/*,video/*,.mp3,.mp4,.m4a,.wav,.webm,.ogg,.flac'

/** Records a meeting, or uploads an existing recording. */
export function AddAudioSection({
  meetingId,
  canAddRecording,
  isWorking,
  maxRecordingBytes,
}: AddAudioProps) {
  const {
    phase,
    isScreenAwake,
    notice,
    silenceWarning,
    error,
    pending,
    uploading,
    meetingId: recordedMeetingId,
  } = useStore(recorder)
  const isPhone = useIsPhone()
  // The recorder is shared between meetings, so its notices and errors may concern another meeting
  // than the one displayed.
  const isOwnRecording = recordedMeetingId === meetingId
  // Even if no recording can be added, one of this meeting may still have to be uploaded.
  const mustUploadRecording = isOwnRecording && recorder.hasUnfinishedRecording()
  // Comes after the hooks, because React needs the same hooks to run in every render.
  if (!canAddRecording && !mustUploadRecording) return null
  // While the recording is stopping, the stop button stays in place and “Record” doesn't appear
  // yet.
  const isRecording = phase === 'recording' || phase === 'stopping'
  // Pending audio blocks both ways of adding more, even in the idle phase, so the user first has
  // to upload or discard it.
  const disabled = isWorking || pending !== null || phase !== 'idle'
  return (
    <section className="qv-work-audio-upload qv-shape-container" aria-label="Add audio">
      <h3>Add audio to transcribe</h3>
      <Toolbar>
        {isRecording ? (
          <StopRecordingButton />
        ) : (
          <Button
            tone="primary"
            icon={<Mic aria-hidden="true" />}
            disabled={disabled}
            onClick={() => void recorder.start(meetingId)}
          >
            {phase === 'starting' ? 'Starting…' : 'Record'}
          </Button>
        )}
        <span>or</span>
        <SelectFilesButton
          accept={ACCEPTED}
          disabled={disabled}
          onFiles={([file]) => file && void recorder.uploadFile(file, meetingId)}
        >
          Upload File
        </SelectFilesButton>
      </Toolbar>
      {isRecording && (
        <p role="status">
          {isScreenAwake
            ? 'Screen stays awake while QV is in the foreground.'
            : 'Automatic screen-awake is unavailable or paused. Keep the screen on manually.'}
        </p>
      )}
      {silenceWarning && <Notice tone="warning">{silenceWarning}</Notice>}
      {isOwnRecording && notice && <Notice tone="warning">{notice}</Notice>}
      {isOwnRecording && error && (
        <ActionError onDismiss={recorder.clearError}>{error}</ActionError>
      )}
      {pending && <PendingRecordingUpload pending={pending} uploading={uploading} />}
      <HintText>
        {isPhone
          ? 'Keep Quorvin open and the screen unlocked while recording.'
          : 'Two-hour meetings are supported within the file-size limit. Keep QV open and your device powered; do not lock the screen or switch apps while recording.'}
      </HintText>
      <HintText>
        {maxRecordingBytes > 0 &&
          `Up to ${formatFileSizeIfKnown(maxRecordingBytes)} per recording. `}
        Long recordings process in the background.
      </HintText>
    </section>
  )
}

/**
 * Has its own component so that the clock, which ticks each second, renders only this button and
 * not the whole section.
 */
function StopRecordingButton() {
  const startedAt = useStore(recorder, (state) => state.startedAt)
  // The difference is in milliseconds and the formatter takes seconds: 65000 ms after the start,
  // it receives 65.
  const elapsed = useClock(1000, (now) => formatTimerDuration((now - startedAt) / 1000))
  return (
    <Button
      tone="danger"
      className="qv-work-recording-stop"
      icon={<Square aria-hidden="true" />}
      onClick={recorder.stop}
    >
      Stop ({elapsed})
    </Button>
  )
}

/**
 * The audio that still has to be uploaded, and whether an upload of it is running. During the
 * upload, all three buttons are disabled.
 */
interface PendingProps {
  pending: PendingRecording
  uploading: boolean
}

function PendingRecordingUpload({ pending, uploading }: PendingProps) {
  // A separate runner for saving a copy. Its errors appear below these buttons, while upload
  // errors come from the recorder's own state.
  const action = useActionRunner()
  const confirmAndDiscardRecording = () => {
    const question =
      'Discard this unsaved recording? Only continue if you no longer need it or have saved a copy.'
    // Discarding happens only after the user agrees. Declining leaves the pending recording as it
    // is, so it can still be uploaded or saved.
    if (confirmAction(question)) recorder.discard()
  }
  return (
    <>
      <p role="status">
        {uploading
          ? 'Uploading your recording. Keep this panel open.'
          : 'Your recording is still here. Retry the upload or save a copy before leaving.'}
      </p>
      <Toolbar>
        <Button
          size="small"
          tone="primary"
          disabled={uploading}
          onClick={() => void recorder.retry()}
        >
          Retry upload
        </Button>
        <Button
          size="small"
          disabled={uploading}
          onClick={() =>
            void action.run('save', () => downloadOrShareBlob(pending.audio, pending.name))
          }
        >
          Save to device
        </Button>
        <Button size="small" tone="quiet" disabled={uploading} onClick={confirmAndDiscardRecording}>
          Discard
        </Button>
      </Toolbar>
      <ErrorNotices actionRunner={action} />
    </>
  )
}
