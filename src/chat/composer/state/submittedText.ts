import { TIME_TO_NOTICE_TEXT_MS } from '../../../kit/page/typing.ts'
import type { ComposerCore } from './core.ts'

// Submitted text can still be in the field while the user types the next message: a follow-up stays
// there until the service has accepted it, and a rejected message returns to it. The next message
// then starts on a new line:
//
//   The user submits "Use blue".                                 "Use blue"
//   They type "A" before the service has accepted this text.     "Use blue\nA"
//   They keep typing. This now belongs to the new line.          "Use blue\nAdd a logo"

/** Call this when text is submitted, and when rejected text has returned to the field. */
export function rememberSubmittedText(core: ComposerCore, text: string): void {
  core.lastSubmittedText = text
  forgetSubmittedTextSoon(core)
}

/**
 * Forgets the submitted text when users have had enough time to notice that it's still in the field.
 * What they type after that is meant to edit it.
 */
export function forgetSubmittedTextSoon(core: ComposerCore): void {
  clearTimeout(core.submittedTextTimer)
  core.submittedTextTimer = setTimeout(() => {
    // `followups.ts` starts this timer again if the follow-up isn't accepted.
    const isSendingFollowup = core.chat.followups.getState().isPosting
    // The line break is only inserted when the keyboard has finished composing the word.
    const isComposingWord = core.textBeforeComposition !== null
    if (!isSendingFollowup && !isComposingWord) forgetSubmittedText(core)
  }, TIME_TO_NOTICE_TEXT_MS)
}

export function forgetSubmittedText(core: ComposerCore): void {
  core.lastSubmittedText = ''
}

/**
 * Returns `newText`, with a line break if the user has typed it right behind the submitted text.
 * After that, the submitted text is forgotten, because only the first letter needs a line break.
 */
export function separateFromSubmittedText(
  core: ComposerCore,
  previousText: string,
  newText: string,
): string {
  if (newText === previousText) return newText
  const { lastSubmittedText } = core
  forgetSubmittedText(core)
  const wasPreviousTextSubmitted =
    /\S$/.test(previousText) && lastSubmittedText.endsWith(previousText)
  if (!wasPreviousTextSubmitted || !newText.startsWith(previousText)) return newText
  const addedText = newText.slice(previousText.length)
  return /^\S/.test(addedText) ? `${previousText}\n${addedText}` : newText
}
