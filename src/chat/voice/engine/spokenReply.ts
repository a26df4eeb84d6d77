import { alertUser } from '../../../kit/page/browserDialogs.ts'
import type { PlaybackProblem } from '../../../kit/ui/media/playSound.ts'
import { requestSpeechAudio } from '../../../kit/ui/media/requestSpeechAudio.ts'
import { createConcurrencyLimiter } from '../../../lib/createConcurrencyLimiter.ts'
import { RequestError } from '../../../lib/http.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import type { VoiceCore } from './core.ts'
import { CueSpeaker } from './cues/speaker.ts'
import { reportTimeToFirstAudio } from './reportTimeToFirstAudio.ts'
import { SoundQueue } from './soundQueue.ts'
import { splitSpeechText, splitOffSpeakableText } from './speechText.ts'

const REQUESTS_AT_ONCE = 3
const REQUEST_TIMEOUT_MS = 60_000
const START_TIMEOUT_MS = 30_000

interface Subject {
  /** ID of the spoken question that is being answered. */
  turnId: string | null
  /** ID of the stored message that is being read aloud. */
  messageId: string | null
  /** Whether progress messages are spoken, too. */
  shouldSpeakProgress: boolean
}

/**
 * An answer or a stored message that is read aloud. Its text is split into chunks, each with its own
 * sound. Several sounds are loaded at the same time, but they are played in order. After the reply
 * is stopped, nothing is played.
 */
export class SpokenReply {
  isStopped = false
  /** Text that is still too short to be spoken. */
  #unspokenText = ''
  #hasText = false
  #isComplete = false
  readonly #sounds = new SoundQueue()
  /** Stops the sound that is playing. Null while none is. */
  #stopPlaying: (() => void) | null = null
  /** Displayed if the reply ends before any sound was played. */
  #failureMessage = NO_AUDIO
  #hasShownGapAlert = false
  #firstRequestAt = 0
  #hasPlayedFirstSound = false
  readonly #cues: CueSpeaker | null
  readonly #limitRequests = createConcurrencyLimiter(REQUESTS_AT_ONCE)
  readonly #controller = new AbortController()

  constructor(
    readonly voice: VoiceCore,
    readonly subject: Subject,
  ) {
    this.#cues = subject.shouldSpeakProgress
      ? new CueSpeaker(voice, () => this.#playNextSpeechChunk())
      : null
  }

  announce(entry: ActivityEntry): void {
    this.#cues?.announce(entry)
  }

  /** Only stops the progress messages that are spoken before the answer, not the answer. */
  stopReadAloud(): void {
    this.#cues?.stop()
  }

  stop(): void {
    this.isStopped = true
    this.#controller.abort()
    this.stopReadAloud()
    this.#stopPlaying?.()
  }

  /** Adds text from a streaming answer. */
  feedSpeechText(text: string, isLast = false): void {
    const { status } = this.voice
    if (this.isStopped || status.phase === 'failed') return
    this.#unspokenText += text
    if (!this.#hasText && this.#unspokenText.trim()) {
      this.#hasText = true
      status.textStarted()
      this.#cues?.finish()
    }
    const next = isLast
      ? { piece: this.#unspokenText, rest: '' }
      : splitOffSpeakableText(this.#unspokenText)
    if (!next) return
    this.#unspokenText = next.rest
    for (const chunk of splitSpeechText(next.piece)) void this.#fetchSpeechChunk(chunk)
    if (isLast) this.#markTextComplete()
  }

  /** Reads a complete text aloud. If a chunk can't be loaded, the following ones are skipped. */
  async read(chunks: readonly string[]): Promise<void> {
    for (const chunk of chunks) {
      const isReceived = await this.#fetchSpeechChunk(chunk)
      if (!isReceived) break
    }
    if (!this.isStopped) this.#markTextComplete()
  }

  /** Loads the sound of a chunk, and queues it. Returns whether that has worked. */
  async #fetchSpeechChunk(text: string): Promise<boolean> {
    const index = this.#sounds.reserve()
    if (index === 0) this.#firstRequestAt = performance.now()
    const sound = await this.#limitRequests(async () =>
      this.isStopped ? null : this.#requestChunkSound(text),
    )
    if (this.isStopped) return false
    this.#acceptSpeechAudio(index, sound)
    return sound !== null
  }

  async #requestChunkSound(text: string): Promise<Blob | null> {
    const { threadId } = this.voice.getChat().getState()
    const speechOrder = {
      text,
      stream: true,
      voice: this.voice.getState().selectedVoice,
      voice_turn_id: this.subject.turnId,
      thread_id: threadId ?? undefined,
    } as const
    const limits = { signal: this.#controller.signal, timeoutMs: REQUEST_TIMEOUT_MS }
    try {
      return await requestSpeechAudio(speechOrder, limits)
    } catch (error) {
      if (!this.isStopped) this.#handleMissingChunk(error)
      return null
    }
  }

  #handleMissingChunk(error: unknown): void {
    console.warn('[TTS] Chunk unavailable; continuing remaining speech', error)
    const hasTimedOut = error instanceof RequestError && error.kind === 'timeout'
    this.#failureMessage = hasTimedOut ? TOO_LATE : NOT_PREPARED
    const isReadingMessage =
      Boolean(this.subject.messageId) && this.voice.status.phase === 'playing'
    if (!isReadingMessage || this.#hasShownGapAlert) return
    this.#hasShownGapAlert = true
    alertUser(GAP)
  }

  /** Queues a sound at its position in the text. Null means that it couldn't be loaded. */
  #acceptSpeechAudio(index: number, sound: Blob | null): void {
    this.#sounds.add(index, sound)
    this.#playNextSpeechChunk()
  }

  #playNextSpeechChunk(): void {
    if (this.isStopped || this.#stopPlaying || this.#cues?.isSpeaking) return
    const sound = this.#sounds.takeNext()
    if (sound) this.#play(sound)
    else this.#waitOrFinish()
  }

  #play(sound: Blob): void {
    const finishAndPlayNext = (problem?: PlaybackProblem) => {
      this.#stopPlaying?.()
      this.#stopPlaying = null
      if (problem) {
        console.warn('[TTS] Audio playback error', problem)
        this.#failureMessage = PROBLEMS[problem]
      }
      this.#playNextSpeechChunk()
    }
    const startTimer = setTimeout(() => finishAndPlayNext('silent'), START_TIMEOUT_MS)
    const stop = this.voice.device.play(sound, {
      onPlaying: () => {
        clearTimeout(startTimer)
        this.#handlePlaybackStart()
      },
      onEnd: finishAndPlayNext,
    })
    this.#stopPlaying = () => {
      clearTimeout(startTimer)
      stop()
    }
  }

  #handlePlaybackStart(): void {
    this.voice.status.playbackStarted()
    this.voice.setState({ isSpeaking: true })
    if (this.#hasPlayedFirstSound) return
    this.#hasPlayedFirstSound = true
    const ms = Math.round(performance.now() - this.#firstRequestAt)
    console.info(`[TTS] Time to first audio: ${ms}ms`)
    reportTimeToFirstAudio(ms)
  }

  #markTextComplete(): void {
    this.#isComplete = true
    this.voice.status.complete()
    this.#playNextSpeechChunk()
  }

  /** Called when the next sound isn't ready. Ends the speech if no more sounds are expected. */
  #waitOrFinish(): void {
    if (this.#sounds.isWaiting) return
    this.voice.setState({ isSpeaking: false })
    if (!this.#isComplete) return
    if (this.subject.messageId) this.voice.setState({ readingMessageId: null })
    this.#finishVoiceReplyIfSilent()
  }

  /** If the user is still waiting for speech, displays why nothing was spoken. */
  #finishVoiceReplyIfSilent(): void {
    if (!this.voice.status.isWaiting) return
    this.stopReadAloud()
    this.voice.status.fail(this.#failureMessage)
  }
}

const TRY_AGAIN = 'Continue in text, then try Read Aloud again.'
const NO_AUDIO = `No playable voice response was received. ${TRY_AGAIN}`
const TOO_LATE = `Audio preparation timed out. ${TRY_AGAIN}`
const NOT_PREPARED = `The voice response could not be prepared. ${TRY_AGAIN}`
const GAP =
  'Part of this answer could not be read aloud. The full text is available; try Read Aloud again.'

const PROBLEMS: Record<PlaybackProblem, string> = {
  silent: `Audio playback did not start. ${TRY_AGAIN}`,
  broken: `The audio could not play. ${TRY_AGAIN}`,
  refused: `Audio playback was blocked or unavailable. ${TRY_AGAIN}`,
}
