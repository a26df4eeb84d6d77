import type { ComposerCore } from './core.ts'
import { processFollowups } from './followups.ts'
import { onTypedChange } from './text.ts'

/**
 * Handles input in the text field. Text typed right after a submitted message starts on a new line.
 */
export function handleTextInput(core: ComposerCore, text: string, isComposing: boolean): void {
  const previousText = core.textBeforeComposition ?? core.getState().text
  core.textBeforeComposition = isComposing ? previousText : null
  if (isComposing) return onTypedChange(core, text)
  const addedText = text.startsWith(previousText) ? text.slice(previousText.length) : ''
  // Submitted text can still be in the field, because a follow-up stays there until the service has
  // accepted it. If the user submits "Use blue" and then types "Add a logo", start a new line.
  const wasPreviousTextSubmitted =
    /\S$/.test(previousText) && core.lastSubmittedText.endsWith(previousText)
  const shouldStartNewLine = wasPreviousTextSubmitted && /^\S/.test(addedText)
  if (text !== previousText) core.lastSubmittedText = ''
  onTypedChange(core, shouldStartNewLine ? `${previousText}\n${addedText}` : text)
  processFollowups(core)
}
