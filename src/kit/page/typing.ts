/**
 * Pause after the last key, in milliseconds. Before it has passed, the user is probably still
 * typing.
 */
const PAUSE_MS = 1000

let typedAt = -Infinity

/** `ignoreSpaceClicksWhileTyping` calls this, so the functions below only work while it is active. */
export function rememberTypingTime(): void {
  typedAt = performance.now()
}

export const hasJustTyped = (): boolean => performance.now() - typedAt < PAUSE_MS

/**
 * Calls `run` once the user hasn't typed for a second. Use it for automatic changes that would move
 * the focus or replace the field that the user is typing in.
 */
export function runAfterTyping(run: () => void): void {
  if (hasJustTyped()) setTimeout(() => runAfterTyping(run), typedAt + PAUSE_MS - performance.now())
  else run()
}

/**
 * Waits until the user pauses typing or leaves the field, so that the change that follows doesn't
 * cut off a word. Resolves immediately if nothing was typed after `waitStartedAt`.
 */
export const waitForTypingPause = (waitStartedAt: number): Promise<void> =>
  new Promise((run) => {
    if (typedAt <= waitStartedAt) return run()
    runAfterTyping(run)
    document.activeElement?.addEventListener('blur', () => run(), { once: true })
  })

/**
 * If a text couldn't be sent or saved, it returns to its field. Users may not notice this for up to
 * this time, in milliseconds, so what they type then is treated as a new entry, not as a
 * continuation.
 */
export const TIME_TO_NOTICE_TEXT_MS = 3000
