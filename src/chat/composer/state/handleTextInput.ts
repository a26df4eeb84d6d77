import type { ComposerCore } from './core.ts'
import { processFollowups } from './followups.ts'
import { separateFromSubmittedText } from './submittedText.ts'
import { onTypedChange } from './text.ts'

/**
 * Handles input in the text field. `isComposing` is true while a keyboard's input method is still
 * composing a word, as on most phones.
 */
export function handleTextInput(core: ComposerCore, text: string, isComposing: boolean): void {
  const previousText = core.textBeforeComposition ?? core.getState().text
  if (isComposing) {
    // Only insert line breaks and remove sent follow-ups when the word is complete. If the text
    // changed before that, the keyboard would insert the word twice.
    core.textBeforeComposition = previousText
    onTypedChange(core, text)
    return
  }
  core.textBeforeComposition = null
  const separatedText = separateFromSubmittedText(core, previousText, text)
  if (text !== previousText) core.lastSubmittedText = ''
  onTypedChange(core, separatedText)
  processFollowups(core)
}
