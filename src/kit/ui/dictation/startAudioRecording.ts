/**
 * Audio formats in order of preference. If the device supports none of them, the browser chooses.
 */
const FORMATS = ['audio/webm;codecs=opus', 'audio/mp4', 'audio/webm']

export const canRecordAudio = (): boolean =>
  'MediaRecorder' in globalThis && Boolean(navigator.mediaDevices?.getUserMedia)

export interface Recording {
  /**
   * Resolves with the recorded audio, once the recording has stopped and the microphone was
   * released.
   */
  clip: Promise<Blob>
  stop: () => void
}

/** Records audio until it is stopped, reaches the maximum length or `signal` is aborted. */
export async function startAudioRecording(signal: AbortSignal, maxMs: number): Promise<Recording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  const releaseMicrophone = () => stream.getTracks().forEach((track) => track.stop())
  try {
    signal.throwIfAborted()
    const mimeType = FORMATS.find((format) => MediaRecorder.isTypeSupported(format))
    const recorder = new MediaRecorder(stream, mimeType ? { mimeType } : {})
    const stopRecorder = () => {
      if (recorder.state !== 'inactive') recorder.stop()
    }
    const clip = collectAudioUntilStopped(recorder).finally(releaseMicrophone)
    recorder.start()
    const timer = maxMs === Infinity ? undefined : setTimeout(stopRecorder, maxMs)
    recorder.addEventListener('stop', () => clearTimeout(timer))
    signal.addEventListener('abort', stopRecorder)
    return { clip, stop: stopRecorder }
  } catch (error) {
    releaseMicrophone()
    throw error
  }
}

function collectAudioUntilStopped(recorder: MediaRecorder): Promise<Blob> {
  const pieces: Blob[] = []
  return new Promise((resolve, reject) => {
    recorder.addEventListener('dataavailable', ({ data }) => pieces.push(data))
    recorder.addEventListener('error', reject)
    recorder.addEventListener('stop', () =>
      resolve(new Blob(pieces, { type: recorder.mimeType || 'audio/webm' })),
    )
  })
}
