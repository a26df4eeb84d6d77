/*
 * Implements the recorder's device functions with the browser's MediaRecorder and getUserMedia.
 * Opening the microphone yields one stream, and `record` translates recorder and track events into
 * the callbacks it's given. Stopping a recording leaves the stream open, so the caller also has to
 * call `close` to release the microphone.
 */
import { alertUser } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { Microphone, RecorderDevice } from './createMeetingRecorder.ts'
import { keepScreenAwake } from './keepScreenAwake.ts'

/**
 * Audio formats for recordings, in order of preference. If the device supports none of them, the
 * browser chooses one.
 */
const FORMATS = ['audio/webm;codecs=opus', 'audio/mp4', 'audio/webm', 'audio/ogg;codecs=opus']
/**
 * Bit rate of recordings. It's high enough for speech, and keeps two-hour recordings small enough
 * to upload.
 */
const BITS_PER_SECOND = 64_000
/**
 * Audio is delivered about once a second, so its size can be checked while the recording runs.
 */
const SLICE_MS = 1000

const NO_RECORDER =
  'Recording is unavailable on this device. You can still upload an audio or video file.'
const DENIED =
  'Microphone access was denied. Allow microphone access in your device settings and try again.'
const NOT_STARTED = 'Recording could not start. You can upload a recording instead.'

export const browserDevice: RecorderDevice = {
  openMicrophone,
  keepScreenAwake,
  alert: alertUser,
  getMicrophoneError(failure) {
    const isDenied =
      failure instanceof DOMException && ['NotAllowedError', 'SecurityError'].includes(failure.name)
    return isDenied ? DENIED : getErrorMessage(failure) || NOT_STARTED
  },
}

async function openMicrophone(): Promise<Microphone> {
  if (!('MediaRecorder' in globalThis) || !navigator.mediaDevices?.getUserMedia)
    throw new Error(NO_RECORDER)
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } })
  return {
    record({ onSlice, onError, onLost, onMute, onStop }) {
      const mimeType = FORMATS.find((format) => MediaRecorder.isTypeSupported(format))
      const recorder = new MediaRecorder(stream, {
        ...(mimeType && { mimeType }),
        audioBitsPerSecond: BITS_PER_SECOND,
      })
      recorder.addEventListener('dataavailable', ({ data }) => onSlice(data))
      recorder.addEventListener('error', onError)
      // The recorder's own type can be empty, so the requested format is the fallback.
      recorder.addEventListener('stop', () => onStop(recorder.mimeType || mimeType || ''))
      for (const track of stream.getAudioTracks()) {
        track.addEventListener('ended', onLost)
        track.addEventListener('mute', () => onMute(true))
        track.addEventListener('unmute', () => onMute(false))
        // A track that is already muted fires no `mute` event, so its state is reported here.
        if (track.muted) onMute(true)
      }
      recorder.start(SLICE_MS)
      return {
        stop: () => {
          // The browser stops the recorder by itself when all tracks end, so it can already be
          // inactive.
          if (recorder.state !== 'inactive') recorder.stop()
        },
      }
    },
    close() {
      // Stopping a track from code fires no `ended` event, so closing doesn't trigger `onLost`.
      for (const track of stream.getTracks()) track.stop()
    },
  }
}
