import { getNativeBridge } from '../../../lib/session.ts'
import type { Microphone, RecorderEvents } from '../engine/contract.ts'

const SLICE_MS = 250

/**
 * Returns whether the user has denied access to the microphone. In the Android app, the web view
 * doesn't know this, so the result is always false.
 */
export async function isMicrophoneDenied(): Promise<boolean> {
  if (getNativeBridge()?.platform === 'android') return false
  try {
    const permission = await navigator.permissions.query({ name: 'microphone' })
    return permission.state === 'denied'
  } catch {
    return false
  }
}

export async function openMicrophone(): Promise<Microphone> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  return {
    record(events) {
      const recorder = createVoiceRecorder(stream)
      addRecorderListeners(recorder, events)
      recorder.start(SLICE_MS)
      return {
        stop: () => {
          if (recorder.state !== 'inactive') recorder.stop()
        },
      }
    },
    close() {
      for (const track of stream.getTracks()) track.stop()
    },
  }
}

function createVoiceRecorder(stream: MediaStream): MediaRecorder {
  const mimeType = ['audio/webm', 'audio/mp4'].find((type) => MediaRecorder.isTypeSupported?.(type))
  return new MediaRecorder(stream, mimeType ? { mimeType } : {})
}

function addRecorderListeners(
  recorder: MediaRecorder,
  { onSlice, onStop, onError }: RecorderEvents,
): void {
  recorder.addEventListener('dataavailable', ({ data }) => {
    if (data.size > 0) onSlice(data)
  })
  recorder.addEventListener('error', onError)
  recorder.addEventListener('stop', () => onStop(recorder.mimeType))
}
