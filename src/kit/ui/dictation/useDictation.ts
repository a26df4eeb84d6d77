import { useEffect, useRef, useState } from 'react'
import { createHttpClient, RequestError } from '../../../lib/http.ts'
import { getResponseErrorText } from '../../../lib/errorResponses.ts'
import { object, text, type Read } from '../../../lib/read.ts'
import { canRecordAudio, startAudioRecording, type Recording } from './startAudioRecording.ts'

export interface DictationOptions {
  /** Called with the transcribed text, which is trimmed and never empty. */
  onText: (text: string) => void
  /**
   * Called with true when dictation starts, and with false when the text has arrived or dictation
   * was canceled.
   */
  onBusy?: ((busy: boolean) => void) | undefined
  address?: string
  /** The name of the uploaded recording, without its extension. */
  fileName?: string
  messages?: Partial<typeof MESSAGES>
  /**
   * Maximum length of the recording. It then stops automatically. This and the following limits can
   * be `Infinity`.
   */
  maxRecordingMs?: number
  maxBytes?: number
  /** Time limit for the transcription. */
  transcriptionTimeoutMs?: number
}

const MESSAGES = {
  unavailable:
    'Voice input is not available in this browser. You can type here or use keyboard dictation.',
  refused: 'Allow microphone access to dictate this field.',
  interrupted: 'Recording stopped unexpectedly. Please try again.',
  unusable: 'Try a shorter recording.',
  failed: 'Could not transcribe that recording. Please try again.',
  late: 'Transcription timed out. Please try again.',
  /**
   * Text that is shown before the service's reason for a failed transcription. If this is empty,
   * the reason isn't shown.
   */
  reasonPrefix: '',
}

interface DictationRun {
  cancel: AbortController
  recording?: Recording
}

type Phase = 'idle' | 'opening' | 'recording' | 'transcribing'

/** Records and transcribes speech, one recording at a time. */
export function useDictation(options: DictationOptions) {
  const [phase, setPhase] = useState<Phase>('idle')
  const [error, setError] = useState<string | null>(null)
  /** The latest callbacks, because the caller may re-render while the user dictates. */
  const latestOptions = useRef(options)
  const running = useRef<DictationRun | null>(null)
  useEffect(() => {
    latestOptions.current = options
  })
  useEffect(() => () => running.current?.cancel.abort(), [])

  async function startRecordingDictation() {
    if (running.current) return
    const messages = { ...MESSAGES, ...options.messages }
    if (!canRecordAudio()) return setError(messages.unavailable)
    const run: DictationRun = { cancel: new AbortController() }
    const { signal } = run.cancel
    const setPhaseUnlessAborted = (newPhase: Phase) => {
      if (!signal.aborted) setPhase(newPhase)
    }
    running.current = run
    setError(null)
    options.onBusy?.(true)
    // Canceling resets the state immediately, without waiting for the microphone or the service.
    // Otherwise, `finally` does it.
    signal.addEventListener('abort', resetDictation)
    try {
      setPhaseUnlessAborted('opening')
      run.recording = await startAudioRecording(signal, options.maxRecordingMs ?? 120_000)
      setPhaseUnlessAborted('recording')
      const clip = await run.recording.clip
      signal.throwIfAborted()
      setPhaseUnlessAborted('transcribing')
      const text = await transcribeAudio(clip, options, messages, signal)
      signal.throwIfAborted()
      latestOptions.current.onText(text)
    } catch (failure) {
      if (!signal.aborted) setError(getDictationErrorMessage(failure, messages))
    } finally {
      if (!signal.aborted) resetDictation()
    }
  }

  function resetDictation() {
    running.current = null
    setPhase('idle')
    latestOptions.current.onBusy?.(false)
  }

  return {
    phase,
    error,
    start: () => void startRecordingDictation(),
    /** Ends the recording. The text arrives a moment later. */
    stop: () => running.current?.recording?.stop(),
    cancel: () => running.current?.cancel.abort(),
  }
}

/** Adds dictated text to existing text. */
export const appendTranscribedText = (text: string, transcript: string, separator = ' '): string =>
  text.trim() ? `${text.trimEnd()}${separator}${transcript}` : transcript

async function transcribeAudio(
  clip: Blob,
  {
    address = '/api/transcribe',
    fileName = 'recording',
    maxBytes = 24 * 1024 ** 2,
    transcriptionTimeoutMs = 45_000,
  }: DictationOptions,
  messages: typeof MESSAGES,
  signal: AbortSignal,
): Promise<string> {
  if (clip.size === 0 || clip.size > maxBytes) throw new Error(messages.unusable)
  const form = new FormData()
  form.set('audio', clip, `${fileName}.${clip.type.includes('mp4') ? 'mp4' : 'webm'}`)
  const answer = await request(address, {
    method: 'POST',
    read: readTranscript,
    form,
    timeoutMs: transcriptionTimeoutMs,
    signal,
    fallbackMessage: messages.failed,
  })
  return getTranscript(answer)
}

const readTranscript = object({ text, transcription: text })

const getTranscript = (answer: Read<typeof readTranscript>) =>
  (answer.text || answer.transcription).trim()

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: MESSAGES.failed,
  sendsXhrHeader: true,
  isSuccess: (answer) =>
    answer['success'] !== false && getTranscript(readTranscript(answer)) !== '',
})

function getDictationErrorMessage(failure: unknown, messages: typeof MESSAGES): string {
  if (failure instanceof RequestError && failure.kind === 'timeout') return messages.late
  if (failure instanceof DOMException)
    return failure.name === 'NotAllowedError' ? messages.refused : messages.unavailable
  // Safari reports "Invalid constraint" if there is no microphone.
  if (failure instanceof Error && failure.name === 'OverconstrainedError')
    return messages.unavailable
  const reason =
    messages.reasonPrefix &&
    failure instanceof RequestError &&
    getResponseErrorText(failure.body, ['error'])
  if (reason) return messages.reasonPrefix + reason
  return failure instanceof Error ? failure.message : messages.interrupted
}
