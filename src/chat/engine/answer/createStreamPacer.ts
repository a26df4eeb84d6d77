import { endsInsidePair } from './answerText.ts'

const PIECE = 100

export interface StreamPacer {
  push(text: string): void
  /** Signals the sink that the text is complete. */
  finish(): void
  /** Stops without signaling the sink. */
  cancel(): void
  /** Whether the sink has received any text. */
  hasBegun(): boolean
}

/** Passes the text of a spoken answer on in small chunks, as long as `isWanted` returns true. */
export function createStreamPacer(
  sink: (text: string, isLast: boolean) => void,
  isWanted: () => boolean,
): StreamPacer {
  let isFinished = false
  let hasBegun = false
  return {
    push(text) {
      for (let start = 0; start < text.length && !isFinished && isWanted();) {
        const end = start + PIECE
        const piece = text.slice(start, endsInsidePair(text, end) ? end + 1 : end)
        start += piece.length
        hasBegun = true
        sink(piece, false)
      }
    },
    finish() {
      if (!isFinished && isWanted()) sink('', true)
      isFinished = true
    },
    cancel() {
      isFinished = true
    },
    hasBegun: () => hasBegun,
  }
}
