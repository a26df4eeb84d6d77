import { createStore } from 'zustand/vanilla'
import { messageOf } from '../../../lib/messageOf.ts'
import { formatSize, type MeetingId } from '../meetings.ts'
import { createSilence } from './createSilence.ts'

/** The functions of the device that a recording needs. */
export interface RecorderDevice {
  openMicrophone(): Promise<Microphone>
  /** Calls `tell` with whether the screen stays on. The returned function ends this. */
  keepScreenAwake(tell: (isAwake: boolean) => void): () => void
  /** Returns why the microphone couldn't be opened. */
  explain(failure: unknown): string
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
  /** The microphone was disconnected. */
  onLost(): void
  /** The microphone was muted or unmuted. */
  onMute(isMuted: boolean): void
  /** Called after the last slice. `type` is the MIME type from the recorder. */
  onStop(type: string): void
}

/** A recording that the service hasn't confirmed yet. */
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
  silence: string | null
  error: string | null
  pending: PendingRecording | null
  uploading: boolean
}

interface RecorderPorts {
  device: RecorderDevice
  upload: (meetingId: MeetingId, audio: Blob, name: string) => Promise<void>
}

const IDLE: RecorderState = {
  phase: 'idle',
  meetingId: null,
  startedAt: 0,
  isScreenAwake: false,
  notice: null,
  silence: null,
  error: null,
  pending: null,
  uploading: false,
}

/** Recordings end before they exceed the size limit of the service. */
const FULL = 0.95

const NEAR_LIMIT =
  'Recording stopped near the upload-size limit. The captured audio is being saved.'
const INTERRUPTED =
  'The device interrupted recording. Check the captured audio before transcribing it.'
const LOST = 'The microphone disconnected. Saving the audio captured so far.'
const SILENT = 'No audio was captured. Please try again or upload a recording.'
const KEPT = 'Your recording is safe. Open Meeting Notes to try again.'

/**
 * Records meetings and uploads the recordings. It exists independently of the panel: a recording is
 * kept until the service has confirmed it or the user discards it.
 */
export function createRecorder({ device, upload }: RecorderPorts) {
  const store = createStore(() => IDLE)
  const set = store.setState
  const watchers = new Set<(recording: PendingRecording) => void>()
  let limit = 0
  let stopDevice = () => {}
  /**
   * Identifies the latest start. If it has changed, the microphone was requested for an earlier one
   * and is closed.
   */
  let current: object | null = null

  const hasRecording = () => {
    const { phase, pending, uploading } = store.getState()
    return phase !== 'idle' || pending !== null || uploading
  }

  async function start(meetingId: MeetingId) {
    if (hasRecording()) return
    const recording = {}
    current = recording
    set({ ...IDLE, phase: 'starting', meetingId })
    let microphone: Microphone | null = null
    try {
      microphone = await device.openMicrophone()
      if (current !== recording) return microphone.close()
      begin(microphone, meetingId)
    } catch (failure) {
      microphone?.close()
      if (current === recording) set({ ...IDLE, meetingId, error: device.explain(failure) })
    }
  }

  function begin(microphone: Microphone, meetingId: MeetingId) {
    const slices: Blob[] = []
    let bytes = 0
    const silence = createSilence((text) => set({ silence: text }))
    const recorder = microphone.record({
      onSlice(slice) {
        if (slice.size === 0) return
        slices.push(slice)
        bytes += slice.size
        if (limit > 0 && bytes >= limit * FULL) stop(NEAR_LIMIT)
      },
      onError: () => stop(INTERRUPTED),
      onLost: () => stop(LOST),
      onMute: silence.follow,
      onStop(type) {
        microphone.close()
        silence.end()
        letSleep()
        const kind = type || slices[0]?.type || 'audio/webm'
        const audio = new Blob(slices, { type: kind })
        const isEmpty = audio.size === 0
        set({
          phase: 'idle',
          isScreenAwake: false,
          silence: null,
          error: isEmpty ? SILENT : null,
          pending: isEmpty ? null : { audio, name: nameFor(kind), meetingId },
        })
        void uploadPending()
      },
    })
    stopDevice = recorder.stop
    set({ phase: 'recording', startedAt: Date.now() })
    const letSleep = device.keepScreenAwake((isScreenAwake) => set({ isScreenAwake }))
  }

  function stop(notice: string | null = null) {
    if (store.getState().phase !== 'recording') return
    set({ phase: 'stopping', notice })
    stopDevice()
  }

  async function uploadPending() {
    const { pending } = store.getState()
    if (pending && (await send(pending)) && store.getState().pending === pending)
      set({ pending: null })
  }

  /** Returns whether the service has received the whole recording. */
  async function send(recording: PendingRecording): Promise<boolean> {
    const { audio, name, meetingId } = recording
    if (store.getState().uploading) return false
    set({ uploading: true, error: null, meetingId })
    try {
      if (limit > 0 && audio.size > limit)
        throw new Error(
          `This recording is ${formatSize(audio.size)}. The current Meeting Notes limit is ${formatSize(limit)}.`,
        )
      await upload(meetingId, audio, name)
      for (const tell of watchers) tell(recording)
      return true
    } catch (failure) {
      const error = messageOf(failure)
      set({ error })
      // A selected file still exists on the device. Only recordings are kept here.
      if (watchers.size === 0) device.alert(store.getState().pending ? `${error} ${KEPT}` : error)
      return false
    } finally {
      set({ uploading: false })
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    /** Returns whether closing the page would lose a recording. */
    hasRecording,
    start,
    stop: () => stop(),
    /** Uploads an existing file. No copy of it is kept. */
    uploadFile: (file: File, meetingId: MeetingId) =>
      send({ audio: file, name: file.name, meetingId }),
    retry: uploadPending,
    discard: () => set({ pending: null, error: null }),
    clearError: () => set({ error: null }),
    /** In bytes, or 0 if it's unknown. */
    setLimit(bytes: number) {
      limit = bytes
    },
    /** Calls `stored` after each upload. The returned function ends this. */
    onStored(stored: (recording: PendingRecording) => void) {
      watchers.add(stored)
      return () => void watchers.delete(stored)
    },
    /**
     * Called when the panel closes. A running recording ends and is uploaded. One that is about to
     * start is canceled.
     */
    leave() {
      if (store.getState().phase === 'starting') {
        current = null
        set(IDLE)
      }
      stop()
    },
  }
}

function nameFor(type: string): string {
  const extension = type.includes('mp4') ? 'm4a' : type.includes('ogg') ? 'ogg' : 'webm'
  return `recording_${Date.now()}.${extension}`
}
