import { createStore } from 'zustand/vanilla'
import { messageOf } from '../../../lib/messageOf.ts'
import { formatSize, type MeetingId } from '../meetings.ts'
import { createSilence } from './createSilence.ts'

/** What a recording needs of the device. */
export interface RecorderDevice {
  openMicrophone(): Promise<Microphone>
  /** Tells whether the screen stays on by itself; what it returns lets it go. */
  keepScreenAwake(tell: (isAwake: boolean) => void): () => void
  /** Why the microphone couldn't be opened. */
  explain(failure: unknown): string
  /** Reaches the user wherever they are. */
  alert(text: string): void
}

export interface Microphone {
  record(events: RecorderEvents): { stop(): void }
  close(): void
}

export interface RecorderEvents {
  onSlice(slice: Blob): void
  onError(): void
  /** The microphone went away. */
  onLost(): void
  /** It gives no sound, or does again. */
  onMute(isMuted: boolean): void
  /** The last slice is there. `type` is what the recorder says of them. */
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
  /** Whose recording it is. */
  meetingId: MeetingId | null
  startedAt: number
  isScreenAwake: boolean
  /** Why a recording ended by itself. */
  notice: string | null
  /** What the running one doesn't hear, or didn't. */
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

/** Recordings end before the service would refuse them. */
const FULL = 0.95

const NEAR_LIMIT =
  'Recording stopped near the upload-size limit. The captured audio is being saved.'
const INTERRUPTED =
  'The device interrupted recording. Check the captured audio before transcribing it.'
const LOST = 'The microphone disconnected. Saving the audio captured so far.'
const SILENT = 'No audio was captured. Please try again or upload a recording.'
const KEPT = 'Your recording is safe. Open Meeting Notes to try again.'

/**
 * Records meetings and stores what was recorded. It outlives the panel that shows it: nothing that
 * was said is given up before the service has confirmed it or the user lets it go.
 */
export function createRecorder({ device, upload }: RecorderPorts) {
  const store = createStore(() => IDLE)
  const set = store.setState
  const watchers = new Set<(recording: PendingRecording) => void>()
  let limit = 0
  let stopDevice = () => {}
  /** Each start is one object: what belongs to an earlier one comes too late. */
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

  /** Tells whether the service has all of it. */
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
      // A file that was chosen is still where it came from: only recordings are kept here.
      if (watchers.size === 0) device.alert(store.getState().pending ? `${error} ${KEPT}` : error)
      return false
    } finally {
      set({ uploading: false })
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    /** Something would be lost if the page went now. */
    hasRecording,
    start,
    stop: () => stop(),
    /** Stores a file that was made elsewhere. No copy of it is kept. */
    uploadFile: (file: File, meetingId: MeetingId) =>
      send({ audio: file, name: file.name, meetingId }),
    retry: uploadPending,
    discard: () => set({ pending: null, error: null }),
    clearError: () => set({ error: null }),
    /** In bytes; 0 where none is known. */
    setLimit(bytes: number) {
      limit = bytes
    },
    /** Hears what was stored, for as long as somebody looks. */
    onStored(stored: (recording: PendingRecording) => void) {
      watchers.add(stored)
      return () => void watchers.delete(stored)
    },
    /** Nobody looks any more: what runs ends and is stored, what is about to start doesn't. */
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
