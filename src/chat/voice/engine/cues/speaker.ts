import { playSoundToEnd } from '../../../../kit/ui/media/playSoundToEnd.ts'
import { requestSpeechAudio } from '../../../../kit/ui/media/requestSpeechAudio.ts'
import { activityStatusLine } from '../../../engine/answer/progressStatusText.ts'
import type { ActivityEntry } from '../../../engine/records.ts'
import type { VoiceCore } from '../core.ts'
import { classifyProgressStatus, createProgressCueFromText, type ProgressCue } from './classify.ts'

const MAX_QUEUE_LENGTH = 4
const MAX_LINE_MS = 15_000
/** Delay before the first progress message. If the answer starts earlier, no progress is spoken. */
const FIRST_SILENCE_MS = 800

/** Speaks progress messages one after another, until the answer itself can be spoken. */
export class ProgressSpeaker {
  /** Whether a progress message is being spoken. The answer then has to wait. */
  isSpeaking = false
  #isOver = false
  #lastKey = ''
  #lines: { key: string; text: string }[] = []
  #timer: ReturnType<typeof setTimeout> | undefined
  /** Stops the message that is being spoken. */
  #playback = new AbortController()
  readonly #startedAt = Date.now()

  constructor(
    readonly voice: VoiceCore,
    readonly onSilence: () => void,
  ) {}

  /**
   * Speaks a progress step. At the start of a turn, this waits briefly, so that a newer step can
   * replace it.
   */
  announce(entry: ActivityEntry): void {
    clearTimeout(this.#timer)
    const line = activityStatusLine(entry)
    if (!line || this.#isOver) return
    const speakProgressCue = () => this.speakProgressLine(getSpokenProgressCue(entry, line))
    if (entry.category?.toLowerCase() === 'acknowledgement') return speakProgressCue()
    const silence = FIRST_SILENCE_MS - (Date.now() - this.#startedAt)
    this.#timer = setTimeout(speakProgressCue, Math.max(0, silence))
  }

  speakProgressLine(cue: ProgressCue): void {
    if (this.#isOver || cue.key === this.#lastKey) return
    this.#lastKey = cue.key
    if (!this.#lines.some(({ key }) => key === cue.key)) {
      const line = { key: cue.key, text: this.voice.pickPhrase(cue) }
      this.#lines = [...this.#lines, line].slice(-MAX_QUEUE_LENGTH)
    }
    if (!this.isSpeaking) void this.#speak()
  }

  /**
   * Called when the answer has started. Lets the current progress message end, but drops those that
   * are waiting.
   */
  finish(): void {
    this.#isOver = true
    this.#lines = []
    clearTimeout(this.#timer)
  }

  /** Also stops the current progress message. */
  stopReadAloud(): void {
    this.finish()
    this.#playback.abort()
  }

  #recordSpokenTime = (lastSpokenStatusAt = Date.now()) =>
    this.voice.setState({ lastSpokenStatusAt })

  async #speak(): Promise<void> {
    this.isSpeaking = true
    for (let line = this.#lines.shift(); line; line = this.#lines.shift())
      await this.#say(line.text)
    this.isSpeaking = false
    this.onSilence()
  }

  async #say(text: string): Promise<void> {
    this.#recordSpokenTime()
    this.#playback = new AbortController()
    const { signal } = this.#playback
    const limit = setTimeout(() => this.#playback.abort(), MAX_LINE_MS)
    const { selectedVoice: voice } = this.voice.getState()
    const thread_id = this.voice.getChat().getState().threadId ?? undefined
    try {
      const sound = await requestSpeechAudio({ text, stream: true, voice, thread_id }, { signal })
      // `Infinity` means that a message is being spoken right now.
      const onPlaying = () => this.#recordSpokenTime(Infinity)
      await playSoundToEnd(this.voice.device, sound, { signal, onPlaying })
    } catch (error) {
      if (!signal.aborted) console.warn('[VOICE_PROGRESS] Playback unavailable', error)
    } finally {
      clearTimeout(limit)
      this.#recordSpokenTime()
    }
  }
}

/**
 * Returns what to say about a step. If the step is displayed with a reworded text, the same text is
 * spoken.
 */
function getSpokenProgressCue(entry: ActivityEntry, statusText: string): ProgressCue {
  if (!entry.displayStatus) return classifyProgressStatus(entry, statusText)
  return { ...createProgressCueFromText(statusText), key: entry.progressCueKey || statusText }
}
