import { useEffect, useRef, useState } from 'react'
import { createClient, errorText, RequestError } from '../../../lib/http.ts'
import { record, text, type Read } from '../../../lib/read.ts'
import { canRecord, recordClip, type Recording } from './recordClip.ts'

export interface DictationOptions {
  /** Called with the transcribed text, which is trimmed and never empty. */
  onText: (text: string) => void
  /**
   * Called with true when dictation starts, and with false when the text has arrived or dictation
   * was canceled.
   */
  onBusy?: ((busy: boolean) => void) | undefined
  address?: string
  /** Without the extension. */
  fileName?: string
  words?: Partial<typeof WORDS>
  /** The recording stops automatically after this time. All of these limits can be `Infinity`. */
  longestMs?: number
  largestBytes?: number
  /** Time limit for the transcription. */
  answerWithinMs?: number
}

const WORDS = {
  unavailable:
    'Voice input is not available in this browser. You can type here or use keyboard dictation.',
  refused: 'Allow microphone access to dictate this field.',
  interrupted: 'Recording stopped unexpectedly. Please try again.',
  unusable: 'Try a shorter recording.',
  failed: 'Could not transcribe that recording. Please try again.',
  late: 'Transcription timed out. Please try again.',
  /** Text before the service's own reason. Without it, the reason isn't shown. */
  reason: '',
}

interface Run {
  cancel: AbortController
  recording?: Recording
}

type Phase = 'idle' | 'opening' | 'recording' | 'transcribing'

/** Records and transcribes speech, one recording at a time. */
export function useDictation(options: DictationOptions) {
  const [phase, setPhase] = useState<Phase>('idle')
  const [error, setError] = useState<string | null>(null)
  const latest = useRef(options)
  const running = useRef<Run | null>(null)
  useEffect(() => {
    latest.current = options
  })
  useEffect(() => () => running.current?.cancel.abort(), [])

  async function start() {
    if (running.current) return
    const words = { ...WORDS, ...options.words }
    if (!canRecord()) return setError(words.unavailable)
    const run: Run = { cancel: new AbortController() }
    const { signal } = run.cancel
    const enter = (next: Phase) => signal.aborted || setPhase(next)
    running.current = run
    setError(null)
    options.onBusy?.(true)
    signal.addEventListener('abort', end)
    try {
      enter('opening')
      run.recording = await recordClip(signal, options.longestMs ?? 120_000)
      enter('recording')
      const clip = await run.recording.clip
      signal.throwIfAborted()
      enter('transcribing')
      const text = await transcribe(clip, options, words, signal)
      signal.throwIfAborted()
      latest.current.onText(text)
    } catch (failure) {
      if (!signal.aborted) setError(explain(failure, words))
    } finally {
      if (!signal.aborted) end()
    }
  }

  function end() {
    running.current = null
    setPhase('idle')
    latest.current.onBusy?.(false)
  }

  return {
    phase,
    error,
    start: () => void start(),
    /** Ends the recording. The text arrives a moment later. */
    stop: () => running.current?.recording?.stop(),
    cancel: () => running.current?.cancel.abort(),
  }
}

/** Adds dictated text to existing text. */
export const addSpoken = (text: string, spoken: string, gap = ' '): string =>
  text.trim() ? `${text.trimEnd()}${gap}${spoken}` : spoken

async function transcribe(
  clip: Blob,
  {
    address = '/api/transcribe',
    fileName = 'recording',
    largestBytes = 24 * 1024 ** 2,
    answerWithinMs = 45_000,
  }: DictationOptions,
  words: typeof WORDS,
  signal: AbortSignal,
): Promise<string> {
  if (clip.size === 0 || clip.size > largestBytes) throw new Error(words.unusable)
  const form = new FormData()
  form.set('audio', clip, `${fileName}.${clip.type.includes('mp4') ? 'mp4' : 'webm'}`)
  const answer = await request(address, {
    method: 'POST',
    read: readSaid,
    form,
    timeoutMs: answerWithinMs,
    signal,
    fallback: words.failed,
  })
  return saidIn(answer)
}

const readSaid = record({ text, transcription: text })

const saidIn = (answer: Read<typeof readSaid>) => (answer.text || answer.transcription).trim()

const request = createClient({
  errors: [],
  fallback: WORDS.failed,
  xhr: true,
  accept: (answer) => answer['success'] !== false && saidIn(readSaid(answer)) !== '',
})

function explain(failure: unknown, words: typeof WORDS): string {
  if (failure instanceof RequestError && failure.kind === 'timeout') return words.late
  if (failure instanceof DOMException)
    return failure.name === 'NotAllowedError' ? words.refused : words.unavailable
  // Safari reports "Invalid constraint" if there is no microphone.
  if (failure instanceof Error && failure.name === 'OverconstrainedError') return words.unavailable
  const reason =
    words.reason && failure instanceof RequestError && errorText(failure.body, ['error'])
  if (reason) return words.reason + reason
  return failure instanceof Error ? failure.message : words.interrupted
}
