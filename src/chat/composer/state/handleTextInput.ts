import type { ComposerCore } from './core.ts'
import { processFollowups } from './followups.ts'
import { separateFromSubmittedText } from './submittedText.ts'
import { changeTextByUser } from './text.ts'

/** Handles typing in the text field. */
export function handleTextInput(core: ComposerCore, text: string): void {
  const previousText = core.textBeforeComposition ?? core.getState().text
  core.textBeforeComposition = null
  changeTextByUser(core, separateFromSubmittedText(core, previousText, text))
  processFollowups(core)
}

/**
 * Handles typing while the keyboard's input method is still composing a word, as on most phones. If
 * the app changed the text now, the keyboard would insert the word twice. `handleTextInput` makes
 * these changes when the word is complete.
 */
export function handleUnfinishedWord(core: ComposerCore, text: string): void {
  core.textBeforeComposition ??= core.getState().text
  changeTextByUser(core, text)
}
