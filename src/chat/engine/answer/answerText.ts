import { appendActivityIfNew } from './activity.ts'
import type { LiveAnswer } from '../contract.ts'
import type { ActivityEntry } from '../records.ts'

/**
 * Number of characters of a streaming answer that are displayed per frame. `FAST_CHARS_PER_FRAME`
 * is used when more than `LONG_BACKLOG` characters are waiting.
 */
const CHARS_PER_FRAME = 3
const FAST_CHARS_PER_FRAME = 12
const LONG_BACKLOG = 200
/**
 * Duration of a frame at 60 Hz. A late frame displays as much text as the missed ones would have,
 * so that answers aren't slower on a busy device.
 */
const FRAME_MS = 1000 / 60

/**
 * The text of a streaming answer. It arrives in chunks of any size and is displayed at an even
 * pace. Only its message bubble subscribes to it.
 */
export class StreamingAnswerText implements LiveAnswer {
  /** When the first text of the answer was displayed. */
  firstShownAt: number | undefined
  #received = ''
  #shown = ''
  #log: readonly ActivityEntry[] = []
  #isFramePending = false
  readonly #listeners = new Set<() => void>()
  #whenAllShown: (() => void)[] = []

  getText = () => this.#shown
  getActivity = () => this.#log

  subscribe = (listener: () => void) => {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  push(text: string): void {
    this.#received += text
    // Hidden pages get no animation frames. Display the text at once, so that it's complete when
    // the user returns.
    if (globalThis.document?.hidden) this.showAll()
    else this.#requestFrame()
  }

  /** Replaces the whole text of the answer. Later chunks are appended to the new text. */
  replace(text: string): void {
    this.#received = text
    this.#show(text)
  }

  showAll(): void {
    this.#show(this.#received)
  }

  /** Discards text that has arrived but isn't displayed yet. */
  discardPendingText(): void {
    this.#received = this.#shown
    this.#show(this.#shown)
  }

  /** Resolves when all received text is displayed. */
  waitUntilAllShown(): Promise<void> {
    if (this.#shown.length === this.#received.length) return Promise.resolve()
    return new Promise((done) => this.#whenAllShown.push(done))
  }

  addActivity(entry: ActivityEntry, limit: number): void {
    this.#log = appendActivityIfNew(this.#log, entry, limit)
    this.#notify()
  }

  #requestFrame(since = performance.now()): void {
    if (this.#isFramePending || this.#shown.length === this.#received.length) return
    this.#isFramePending = true
    requestNextFrame(() => {
      const now = performance.now()
      this.#isFramePending = false
      this.#showMore(Math.max(1, Math.round((now - since) / FRAME_MS)))
      this.#requestFrame(now)
    })
  }

  #showMore(frames: number): void {
    const { length } = this.#received
    let end = this.#shown.length
    if (end === length) return
    for (let frame = 0; frame < frames && end < length; frame++)
      end += length - end > LONG_BACKLOG ? FAST_CHARS_PER_FRAME : CHARS_PER_FRAME
    this.#show(this.#received.slice(0, isInsideSurrogatePair(this.#received, end) ? end + 1 : end))
  }

  #show(text: string): void {
    this.#shown = text
    if (text) this.firstShownAt ??= Date.now()
    this.#notify()
    if (text.length < this.#received.length) return
    for (const done of this.#whenAllShown.splice(0)) done()
  }

  #notify(): void {
    for (const listener of this.#listeners) listener()
  }
}

/** Whether a cut at `index` would split a surrogate pair, such as an emoji. */
export function isInsideSurrogatePair(text: string, index: number): boolean {
  const last = text.charCodeAt(index - 1)
  return index < text.length && last >= 0xd800 && last <= 0xdbff
}

function requestNextFrame(callback: () => void): void {
  if ('requestAnimationFrame' in globalThis) requestAnimationFrame(callback)
  else setTimeout(callback, 16)
}
