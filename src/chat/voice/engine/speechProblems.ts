import { alertUser } from '../../../kit/page/browserDialogs.ts'
import type { PlaybackProblem } from '../../../kit/ui/media/playSound.ts'
import { RequestError } from '../../../lib/http.ts'

/** Remembers the problems of a spoken reply, and explains them to the user. */
export class SpeechProblems {
  /** Why nothing was spoken. Displayed if the reply ends before any sound was played. */
  explanation = NO_AUDIO
  #hasShownGapAlert = false

  /** Called when the sound for a part of the text couldn't be loaded. */
  recordMissingSound(error: unknown): void {
    console.warn('[TTS] Chunk unavailable; continuing remaining speech', error)
    const hasTimedOut = error instanceof RequestError && error.kind === 'timeout'
    this.explanation = hasTimedOut ? TOO_LATE : NOT_PREPARED
  }

  recordPlaybackProblem(problem: PlaybackProblem): void {
    console.warn('[TTS] Audio playback error', problem)
    this.explanation = PLAYBACK_PROBLEMS[problem]
  }

  /** Tells the user that a part of the text is skipped. */
  alertAboutGapOnce(): void {
    if (this.#hasShownGapAlert) return
    this.#hasShownGapAlert = true
    alertUser(GAP)
  }
}

const TRY_AGAIN = 'Continue in text, then try Read Aloud again.'
const NO_AUDIO = `No playable voice response was received. ${TRY_AGAIN}`
const TOO_LATE = `Audio preparation timed out. ${TRY_AGAIN}`
const NOT_PREPARED = `The voice response could not be prepared. ${TRY_AGAIN}`
const GAP =
  'Part of this answer could not be read aloud. The full text is available; try Read Aloud again.'

const PLAYBACK_PROBLEMS: Record<PlaybackProblem, string> = {
  silent: `Audio playback did not start. ${TRY_AGAIN}`,
  broken: `The audio could not play. ${TRY_AGAIN}`,
  refused: `Audio playback was blocked or unavailable. ${TRY_AGAIN}`,
}
