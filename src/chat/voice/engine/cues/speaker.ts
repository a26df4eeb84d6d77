import { playToEnd } from '../../../../kit/ui/media/playToEnd.ts'
import { requestSpeech } from '../../../../kit/ui/media/requestSpeech.ts'
import { activityStatusLine } from '../../../engine/answer/progressStatusText.ts'
import type { ActivityEntry } from '../../../engine/records.ts'
import type { VoiceCore } from '../core.ts'
import { classifyProgressStatus, plain, type ProgressCue } from './classify.ts'

const MAX_QUEUE_LENGTH = 4
const MAX_LINE_MS = 15_000
/** An answer that comes at once needs no words about the work. */
const FIRST_SILENCE_MS = 800

/** Says one line after another about the work on an answer, until the answer itself can be heard. */
export class CueSpeaker {
  /** A line is being said: the answer waits. */
  isSpeaking = false
  #isOver = false
  #lastKey = ''
  #lines: { key: string; text: string }[] = []
  #timer: ReturnType<typeof setTimeout> | undefined
  #line = new AbortController()
  readonly #startedAt = Date.now()

  constructor(
    readonly voice: VoiceCore,
    readonly onSilence: () => void,
  ) {}

  /** Tells of a step, unless a newer one comes before it is time. */
  announce(entry: ActivityEntry): void {
    clearTimeout(this.#timer)
    const line = activityStatusLine(entry)
    if (!line || this.#isOver) return
    const speak = () => this.speakProgressLine(cueOf(entry, line))
    if (entry.category?.toLowerCase() === 'acknowledgement') return speak()
    const silence = FIRST_SILENCE_MS - (Date.now() - this.#startedAt)
    this.#timer = setTimeout(speak, Math.max(0, silence))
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

  /** The answer has begun: the line that is being said is the last. */
  finish(): void {
    this.#isOver = true
    this.#lines = []
    clearTimeout(this.#timer)
  }

  stop(): void {
    this.finish()
    this.#line.abort()
  }

  #noteTime = (lastSpokenStatusAt = Date.now()) => this.voice.setState({ lastSpokenStatusAt })

  async #speak(): Promise<void> {
    this.isSpeaking = true
    for (let line = this.#lines.shift(); line; line = this.#lines.shift())
      await this.#say(line.text)
    this.isSpeaking = false
    this.onSilence()
  }

  async #say(text: string): Promise<void> {
    this.#noteTime()
    this.#line = new AbortController()
    const { signal } = this.#line
    const limit = setTimeout(() => this.#line.abort(), MAX_LINE_MS)
    const { selectedVoice: voice } = this.voice.getState()
    const thread_id = this.voice.chat().getState().threadId ?? undefined
    try {
      const sound = await requestSpeech({ text, stream: true, voice, thread_id }, { signal })
      const onPlaying = () => this.#noteTime(Infinity)
      await playToEnd(this.voice.device, sound, { signal, onPlaying })
    } catch (error) {
      if (!signal.aborted) console.warn('[VOICE_PROGRESS] Playback unavailable', error)
    } finally {
      clearTimeout(limit)
      this.#noteTime()
    }
  }
}

/** What is said is what is shown. */
function cueOf(entry: ActivityEntry, line: string): ProgressCue {
  if (!entry.displayStatus) return classifyProgressStatus(entry, line)
  return { ...plain(line), key: entry.progressCueKey || line }
}
