import { requestSpeechAudio } from '../../../kit/ui/media/requestSpeechAudio.ts'
import { createConcurrencyLimiter } from '../../../lib/createConcurrencyLimiter.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import type { VoiceCore } from './core.ts'
import { ProgressSpeaker } from './cues/speaker.ts'
import { createFirstSoundTimer } from './firstSoundTimer.ts'
import { SoundPlayer } from './soundPlayer.ts'
import { SpeechProblems } from './speechProblems.ts'
import { splitSpeechText, splitOffSpeakableText } from './speechText.ts'

const REQUESTS_AT_ONCE = 3
const REQUEST_TIMEOUT_MS = 60_000

interface Subject {
  /** ID of the spoken question that is being answered. */
  turnId: string | null
  /** ID of the stored message that is being read aloud. */
  messageId: string | null
  /** Whether progress messages are spoken, too. */
  shouldSpeakProgress: boolean
}

/**
 * An answer or a stored message that is read aloud:
 *
 * 1. Until the answer's text starts, `ProgressSpeaker` can speak progress messages.
 * 2. The text is split into chunks. The sound of each chunk is loaded from the service.
 * 3. `SoundPlayer` plays the sounds in the order of the text, as soon as the last progress message has
 *    ended.
 * 4. When the text is complete and all sounds have been played, the reply ends.
 */
export class SpokenReply {
  /** Once this is set, nothing more is loaded or played. */
  isStopped = false
  readonly #progressSpeaker: ProgressSpeaker | null
  readonly #player: SoundPlayer

  /** Text that is still too short to be spoken. */
  #unspokenText = ''
  #hasText = false
  #isTextComplete = false

  readonly #limitRequests = createConcurrencyLimiter(REQUESTS_AT_ONCE)
  readonly #requestController = new AbortController()
  readonly #firstSoundTimer = createFirstSoundTimer()
  readonly #problems = new SpeechProblems()

  constructor(
    readonly voice: VoiceCore,
    readonly subject: Subject,
  ) {
    // The player can't start during a progress message. `ProgressSpeaker` starts it when the last
    // message has ended.
    this.#player = new SoundPlayer({
      device: voice.device,
      canPlay: () => !this.isStopped && !this.#progressSpeaker?.isSpeaking,
      onPlaying: () => this.#handlePlaying(),
      onProblem: (problem) => this.#problems.recordPlaybackProblem(problem),
      onAllPlayed: () => this.#handleAllPlayed(),
    })
    this.#progressSpeaker = subject.shouldSpeakProgress
      ? new ProgressSpeaker(voice, () => this.#player.playNextSpeechChunk())
      : null
  }

  announce(entry: ActivityEntry): void {
    this.#progressSpeaker?.announce(entry)
  }

  /** Only stops the progress messages that are spoken before the answer, not the answer. */
  stopProgressMessages(): void {
    this.#progressSpeaker?.stopReadAloud()
  }

  stop(): void {
    this.isStopped = true
    this.#requestController.abort()
    this.stopProgressMessages()
    this.#player.stop()
  }

  /** Adds text from a streaming answer. */
  feedSpeechText(text: string, isLast = false): void {
    const { status } = this.voice
    if (this.isStopped || status.phase === 'failed') return
    this.#unspokenText += text
    if (!this.#hasText && this.#unspokenText.trim()) {
      this.#hasText = true
      status.textStarted()
      this.#progressSpeaker?.finish()
    }
    const next = isLast
      ? { piece: this.#unspokenText, rest: '' }
      : splitOffSpeakableText(this.#unspokenText)
    if (!next) return
    this.#unspokenText = next.rest
    for (const chunk of splitSpeechText(next.piece)) void this.#fetchSpeechChunk(chunk)
    if (isLast) this.#markTextComplete()
  }

  /**
   * Reads a complete text aloud. If a chunk can't be loaded, the following ones aren't requested,
   * because the user is asked to try again.
   */
  async readCompleteText(chunks: readonly string[]): Promise<void> {
    for (const chunk of chunks) {
      const isLoaded = await this.#fetchSpeechChunk(chunk)
      if (!isLoaded) break
    }
    if (!this.isStopped) this.#markTextComplete()
  }

  #markTextComplete(): void {
    this.#isTextComplete = true
    this.voice.status.textCompleted()
    this.#player.playNextSpeechChunk()
  }

  /** Loads the sound of a chunk, and queues it. Returns whether that has worked. */
  async #fetchSpeechChunk(text: string): Promise<boolean> {
    const index = this.#player.reserveIndex()
    this.#firstSoundTimer.handleRequest()
    const sound = await this.#limitRequests(async () =>
      this.isStopped ? null : this.#requestSound(text),
    )
    if (this.isStopped) return false
    this.#player.acceptSpeechAudio(index, sound)
    return sound !== null
  }

  /** Returns null if the sound can't be loaded. */
  async #requestSound(text: string): Promise<Blob | null> {
    const { threadId } = this.voice.getChat().getState()
    const speechRequest = {
      text,
      stream: true,
      voice: this.voice.getState().selectedVoice,
      voice_turn_id: this.subject.turnId,
      thread_id: threadId ?? undefined,
    } as const
    const limits = { signal: this.#requestController.signal, timeoutMs: REQUEST_TIMEOUT_MS }
    try {
      return await requestSpeechAudio(speechRequest, limits)
    } catch (error) {
      if (!this.isStopped) this.#handleMissingSound(error)
      return null
    }
  }

  #handleMissingSound(error: unknown): void {
    this.#problems.recordMissingSound(error)
    const isReadingMessage = this.subject.messageId && this.voice.status.phase === 'playing'
    if (isReadingMessage) this.#problems.alertAboutGapOnce()
  }

  #handlePlaying(): void {
    this.voice.status.playbackStarted()
    this.voice.setState({ isSpeaking: true })
    this.#firstSoundTimer.handlePlaying()
  }

  /** Called when all requested sounds have been played. More may follow while text is arriving. */
  #handleAllPlayed(): void {
    this.voice.setState({ isSpeaking: false })
    if (!this.#isTextComplete) return
    if (this.subject.messageId) this.voice.setState({ readingMessageId: null })
    this.#finishVoiceReplyIfSilent()
  }

  /** If no sound was played, the user is still waiting. Displays the reason. */
  #finishVoiceReplyIfSilent(): void {
    if (!this.voice.status.isWaiting) return
    this.stopProgressMessages()
    this.voice.status.fail(this.#problems.explanation)
  }
}
