import { TIME_TO_NOTICE_TEXT_MS } from '../../../kit/page/typing.ts'
import type { ComposerCore } from './core.ts'

// Submitted text can be in the field while the user types the next message: a follow-up stays there
// until the service has accepted it, and a rejected message returns to it. The next message then
// starts on a new line: if the user submits "Use blue" and types "Add a logo", the field contains
// two lines.

/**
 * Remembers the submitted text until the next change of the text, or for 3 seconds. While a
 * follow-up is being sent, the time isn't limited.
 */
export function rememberSubmittedText(core: ComposerCore, text: string): void {
  core.lastSubmittedText = text
  // Cancel the previous timer, because it would reset `lastSubmittedText` too early.
  clearTimeout(core.submittedTextTimer)
  core.submittedTextTimer = setTimeout(() => {
    const isStillNeeded =
      core.chat.followups.getState().isPosting || core.textBeforeComposition !== null
    if (core.lastSubmittedText === text && !isStillNeeded) core.lastSubmittedText = ''
  }, TIME_TO_NOTICE_TEXT_MS)
}

/** Remembers the last submitted text for another 3 seconds. */
export const restartSubmittedTextTimer = (core: ComposerCore): void =>
  rememberSubmittedText(core, core.lastSubmittedText)

/** Inserts a line break if the user has typed `newText` by adding to text that was just submitted. */
export function separateFromSubmittedText(
  { lastSubmittedText }: ComposerCore,
  previousText: string,
  newText: string,
): string {
  const wasPreviousTextSubmitted =
    /\S$/.test(previousText) && lastSubmittedText.endsWith(previousText)
  if (!wasPreviousTextSubmitted || !newText.startsWith(previousText)) return newText
  const addedText = newText.slice(previousText.length)
  return /^\S/.test(addedText) ? `${previousText}\n${addedText}` : newText
}
