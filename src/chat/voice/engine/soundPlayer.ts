import type { PlaybackProblem, PlaySound } from '../../../kit/ui/media/playSound.ts'

const START_TIMEOUT_MS = 30_000

interface SoundPlayerOptions {
  device: { play: PlaySound }
  /** Whether the next sound may start now. Otherwise, call `playNextSpeechChunk` later. */
  canPlay(): boolean
  onPlaying(): void
  onProblem(problem: PlaybackProblem): void
  /** Called when all requested sounds have been played. */
  onAllPlayed(): void
}

/**
 * Plays sounds, each with one chunk of the spoken text, in the order in which they were requested,
 * even if they arrive in another order.
 */
export class SoundPlayer {
  #requestedCount = 0
  /** Sounds that can't be played yet, because an earlier one is missing. Null if loading failed. */
  readonly #waitingSounds = new Map<number, Blob | null>()
  /** Index of the first sound that hasn't arrived. */
  #nextIndex = 0
  readonly #readySounds: Blob[] = []
  /** Stops the sound that is playing. Null while none is. */
  #stopPlaying: (() => void) | null = null

  constructor(readonly options: SoundPlayerOptions) {}

  /** Called when a sound is requested. Returns its index. */
  reserveIndex(): number {
    return this.#requestedCount++
  }

  /** Called when a requested sound has arrived. Null means that loading it has failed. */
  acceptSpeechAudio(index: number, sound: Blob | null): void {
    this.#waitingSounds.set(index, sound)
    const { sounds, nextIndex } = drainInOrder(this.#waitingSounds, this.#nextIndex)
    this.#nextIndex = nextIndex
    this.#readySounds.push(...sounds)
    this.playNextSpeechChunk()
  }

  /** Plays the next sound, unless one is already playing. */
  playNextSpeechChunk(): void {
    if (this.#stopPlaying || !this.options.canPlay()) return
    const sound = this.#readySounds.shift()
    const isWaitingForSound = this.#nextIndex < this.#requestedCount
    if (sound) this.#play(sound)
    else if (!isWaitingForSound) this.options.onAllPlayed()
  }

  stop(): void {
    this.#stopPlaying?.()
  }

  #play(sound: Blob): void {
    const { device, onPlaying, onProblem } = this.options
    const finishAndPlayNext = (problem?: PlaybackProblem) => {
      this.#stopPlaying?.()
      this.#stopPlaying = null
      if (problem) onProblem(problem)
      this.playNextSpeechChunk()
    }
    const startTimer = setTimeout(() => finishAndPlayNext('silent'), START_TIMEOUT_MS)
    const stopSound = device.play(sound, {
      onPlaying() {
        clearTimeout(startTimer)
        onPlaying()
      },
      onEnd: finishAndPlayNext,
    })
    this.#stopPlaying = () => {
      clearTimeout(startTimer)
      stopSound()
    }
  }
}

/**
 * Removes and returns all consecutive sounds that start at index `firstIndex`. Sounds that failed to
 * load (null) are skipped. `nextIndex` is the index of the first sound that is missing.
 */
function drainInOrder(waitingSounds: Map<number, Blob | null>, firstIndex: number) {
  const sounds: Blob[] = []
  let nextIndex = firstIndex
  while (waitingSounds.has(nextIndex)) {
    const sound = waitingSounds.get(nextIndex)
    if (sound) sounds.push(sound)
    waitingSounds.delete(nextIndex)
    nextIndex++
  }
  return { sounds, nextIndex }
}
