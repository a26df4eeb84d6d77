import { isInsideSurrogatePair } from './answerText.ts'

const CHUNK_LENGTH = 100

export interface StreamPacer {
  push(text: string): void
  /** Calls `onChunk` a last time, to signal that the text is complete. */
  finish(): void
  /** Stops passing on text, without signaling that the text is complete. */
  cancel(): void
  /** Whether any text was passed to `onChunk`. */
  hasBegun(): boolean
}

/**
 * Passes the text of a spoken answer to `onChunk` in small chunks, as long as `isActive` returns
 * true.
 */
export function createStreamPacer(
  onChunk: (text: string, isLast: boolean) => void,
  isActive: () => boolean,
): StreamPacer {
  let isFinished = false
  let hasBegun = false
  return {
    push(text) {
      for (let start = 0; start < text.length && !isFinished && isActive();) {
        const end = start + CHUNK_LENGTH
        const chunk = text.slice(start, isInsideSurrogatePair(text, end) ? end + 1 : end)
        start += chunk.length
        hasBegun = true
        onChunk(chunk, false)
      }
    },
    finish() {
      if (!isFinished && isActive()) onChunk('', true)
      isFinished = true
    },
    cancel() {
      isFinished = true
    },
    hasBegun: () => hasBegun,
  }
}
