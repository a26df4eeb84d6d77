import { createStore } from 'zustand/vanilla'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { formatFileSizeIfKnown, type MeetingId } from '../meetings.ts'
import { createMuteTracker } from './createMuteTracker.ts'

/** Functions of the browser or phone that the recorder needs. */
export interface RecorderDevice {
  openMicrophone(): Promise<Microphone>
  /**
   * Keeps the screen on and reports whether that works. Call the returned function to let the
   * screen turn off again.
   */
  keepScreenAwake(onChange: (isAwake: boolean) => void): () => void
  /** Converts the error that occurred when the microphone was opened to a message for the user. */
  getMicrophoneError(failure: unknown): string
  /** Shows a message even if the panel is closed. */
  alert(text: string): void
}

export interface Microphone {
  record(events: RecorderEvents): { stop(): void }
  close(): void
}

export interface RecorderEvents {
  onSlice(slice: Blob): void
  onError(): void
  /** Called when the microphone was disconnected. */
  onLost(): void
  /** Called when the microphone was muted or unmuted. */
  onMute(isMuted: boolean): void
  /**
   * Called after the last piece of audio was recorded. `type` is the MIME type of the recording.
   */
  onStop(type: string): void
}

/** A recording that isn't uploaded yet: the service hasn't confirmed that it has received it. */
export interface PendingRecording {
  audio: Blob
  name: string
  meetingId: MeetingId
}

interface RecorderState {
  phase: 'idle' | 'starting' | 'recording' | 'stopping'
  /** The meeting that the recording belongs to. */
  meetingId: MeetingId | null
  startedAt: number
  isScreenAwake: boolean
  /** Explains why a recording has ended automatically. */
  notice: string | null
  /** Warns about parts of the current recording that have no sound. */
  silenceWarning: string | null
  error: string | null
  pending: PendingRecording | null
  uploading: boolean
}

interface RecorderDependencies {
  device: RecorderDevice
  upload: (meetingId: MeetingId, audio: Blob, name: string) => Promise<void>
}

const IDLE: RecorderState = {
  phase: 'idle',
  meetingId: null,
  startedAt: 0,
  isScreenAwake: false,
  notice: null,
  silenceWarning: null,
  error: null,
  pending: null,
  uploading: false,
}

/**
 * Recordings end automatically at this fraction of the service's size limit, so that they never
 * exceed it.
 */
const STOP_AT_FRACTION = 0.95

const NEAR_LIMIT =
  'Recording stopped near the upload-size limit. The captured audio is being saved.'
const INTERRUPTED =
  'The device interrupted recording. Check the captured audio before transcribing it.'
const LOST = 'The microphone disconnected. Saving the audio captured so far.'
const SILENT = 'No audio was captured. Please try again or upload a recording.'
const RETRY_HINT = 'Your recording is safe. Open Meeting Notes to try again.'

/**
 * Records meetings and uploads the recordings. It exists independently of the panel: a recording is
 * kept until the service has confirmed it or the user discards it.
 */
export function createMeetingRecorder({ device, upload }: RecorderDependencies) {
  const store = createStore(() => IDLE)
  const setState = store.setState
  const storedListeners = new Set<(recording: PendingRecording) => void>()
  let maxRecordingBytes = 0
  let stopDevice = () => {}
  /**
   * Identifies the latest attempt to start a recording. If it changes while the browser asks for
   * access to the microphone, the user has left the meeting, so the microphone is closed again.
   */
  let latestStartToken: object | null = null

  const hasUnfinishedRecording = () => {
    const { phase, pending, uploading } = store.getState()
    return phase !== 'idle' || pending !== null || uploading
  }

  async function startRecording(meetingId: MeetingId) {
    if (hasUnfinishedRecording()) return
    const startToken = {}
    latestStartToken = startToken
    setState({ ...IDLE, phase: 'starting', meetingId })
    let microphone: Microphone | null = null
    try {
      microphone = await device.openMicrophone()
      if (latestStartToken !== startToken) return microphone.close()
      beginRecording(microphone, meetingId)
    } catch (failure) {
      microphone?.close()
      if (latestStartToken === startToken)
        setState({ ...IDLE, meetingId, error: device.getMicrophoneError(failure) })
    }
  }

  function beginRecording(microphone: Microphone, meetingId: MeetingId) {
    const slices: Blob[] = []
    let bytes = 0
    const silence = createMuteTracker((text) => setState({ silenceWarning: text }))
    const recorder = microphone.record({
      onSlice(slice) {
        if (slice.size === 0) return
        slices.push(slice)
        bytes += slice.size
        if (maxRecordingBytes > 0 && bytes >= maxRecordingBytes * STOP_AT_FRACTION)
          stopRecording(NEAR_LIMIT)
      },
      onError: () => stopRecording(INTERRUPTED),
      onLost: () => stopRecording(LOST),
      onMute: silence.setMuted,
      onStop(type) {
        microphone.close()
        silence.end()
        releaseScreen()
        const mimeType = type || slices[0]?.type || 'audio/webm'
        const audio = new Blob(slices, { type: mimeType })
        const isEmpty = audio.size === 0
        setState({
          phase: 'idle',
          isScreenAwake: false,
          silenceWarning: null,
          error: isEmpty ? SILENT : null,
          pending: isEmpty ? null : { audio, name: createRecordingFileName(mimeType), meetingId },
        })
        void uploadPendingRecording()
      },
    })
    stopDevice = recorder.stop
    setState({ phase: 'recording', startedAt: Date.now() })
    const releaseScreen = device.keepScreenAwake((isScreenAwake) => setState({ isScreenAwake }))
  }

  function stopRecording(notice: string | null = null) {
    if (store.getState().phase !== 'recording') return
    setState({ phase: 'stopping', notice })
    stopDevice()
  }

  async function uploadPendingRecording() {
    const { pending } = store.getState()
    if (!pending) return
    const isUploaded = await sendRecording(pending)
    const isStillPending = store.getState().pending === pending
    if (isUploaded && isStillPending) setState({ pending: null })
  }

  /** Uploads a recording. Returns whether the service has received all of it. */
  async function sendRecording(recording: PendingRecording): Promise<boolean> {
    const { audio, name, meetingId } = recording
    if (store.getState().uploading) return false
    setState({ uploading: true, error: null, meetingId })
    try {
      if (maxRecordingBytes > 0 && audio.size > maxRecordingBytes)
        throw new Error(
          `This recording is ${formatFileSizeIfKnown(audio.size)}. The current Meeting Notes limit is ${formatFileSizeIfKnown(maxRecordingBytes)}.`,
        )
      await upload(meetingId, audio, name)
      for (const notifyStored of storedListeners) notifyStored(recording)
      return true
    } catch (failure) {
      const error = getErrorMessage(failure)
      setState({ error })
      // The open panel listens for uploaded recordings, and shows the error itself.
      const isPanelClosed = storedListeners.size === 0
      // Only mention a retry for recordings. A selected file isn't kept, because it still exists on
      // the device.
      const canRetry = store.getState().pending !== null
      if (isPanelClosed) device.alert(canRetry ? `${error} ${RETRY_HINT}` : error)
      return false
    } finally {
      setState({ uploading: false })
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    /** Returns whether closing the page would lose a recording. */
    hasUnfinishedRecording,
    start: startRecording,
    stop: () => stopRecording(),
    /**
     * Uploads a file that the user has selected. If the upload fails, the file isn't kept for
     * `retry`, because it still exists on the device.
     */
    uploadFile: (file: File, meetingId: MeetingId) =>
      sendRecording({ audio: file, name: file.name, meetingId }),
    retry: uploadPendingRecording,
    discard: () => setState({ pending: null, error: null }),
    clearError: () => setState({ error: null }),
    /** Sets the maximum size of a recording in bytes, or 0 if it's unknown. */
    setLimit(bytes: number) {
      maxRecordingBytes = bytes
    },
    /**
     * Calls `listener` after each upload of a recording. Returns a function that removes the
     * listener.
     */
    onStored(listener: (recording: PendingRecording) => void) {
      storedListeners.add(listener)
      return () => void storedListeners.delete(listener)
    },
    /**
     * Called when the panel closes. A running recording ends and is uploaded. One that is about to
     * start is canceled.
     */
    handlePanelClose() {
      if (store.getState().phase === 'starting') {
        latestStartToken = null
        setState(IDLE)
      }
      stopRecording()
    },
  }
}

function createRecordingFileName(audioMimeType: string): string {
  const extension = audioMimeType.includes('mp4')
    ? 'm4a'
    : audioMimeType.includes('ogg')
      ? 'ogg'
      : 'webm'
  return `recording_${Date.now()}.${extension}`
}
