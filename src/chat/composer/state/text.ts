import { removeReferenceSyntaxFromTitle } from '../../../files/index.ts'
import type { ComposerState } from './contract.ts'
import { isNotBlank, type ComposerCore } from './core.ts'
import { cancelPromptImprovement, showPromptBuilderHintOnce } from './promptBuilder.ts'

type TextChange = string | ((text: string) => string)

/**
 * Applies a change of the text made by the user. If the prompt builder had rewritten the text, the
 * original can still be restored.
 */
export function onTypedChange(core: ComposerCore, change: TextChange): void {
  changeText(core, change, 'user')
  showPromptBuilderHintOnce(core)
}

/**
 * Changes the text on behalf of the app, for example to clear it after sending. For changes by the
 * user, call `onTypedChange`.
 */
export const changeTextByApp = (core: ComposerCore, change: TextChange): void =>
  changeText(core, change, 'app')

function changeText(core: ComposerCore, change: TextChange, author: 'user' | 'app'): void {
  const state = core.getState()
  const text = typeof change === 'string' ? change : change(state.text)
  if (text === state.text) return
  cancelPromptImprovement(core)
  core.setState({ text, isTyped: author === 'user', undo: getUndoAfterChange(state, text, author) })
}

/** Returns the original text that the user can restore after the text was changed to `newText`. */
function getUndoAfterChange(
  { undo, stashedText }: ComposerState,
  newText: string,
  author: 'user' | 'app',
): ComposerState['undo'] {
  if (isNotBlank(newText)) return author === 'user' ? undo : null
  // The field is empty now. If the app had replaced the user's draft, offer to restore the draft.
  return stashedText ? { original: stashedText, rewritten: newText } : null
}

/** Appends text to the draft, on a new line. */
function appendLine(draft: string, text: string): string {
  if (!isNotBlank(draft)) return text
  return draft.endsWith('\n') ? draft + text : `${draft}\n${text}`
}

/**
 * Appends text on a new line. Unlike `replaceAndStashDraft`, it keeps the current text even if the
 * app has written it, because such a text may refer to a file.
 */
export const appendTextOnNewLine = (core: ComposerCore, text: string): void =>
  changeTextByApp(core, (draft) => appendLine(draft, text))

/** Appends text on a new line, and moves the cursor behind it, so that the user can complete it. */
export function prefillText(core: ComposerCore, text: string): void {
  if (!isNotBlank(text)) return
  appendTextOnNewLine(core, text)
  const end = core.getState().text.length
  core.setState({ caret: { start: end, end } })
}

/** Adds a reference to a stored file to the text, unless it's already there. */
export function appendFileReference(draft: string, fileId: number, title: string): string {
  const token = `#FILE_ID:${fileId}#`
  if (draft.includes(token)) return draft
  return appendLine(draft, `[Attached: ${removeReferenceSyntaxFromTitle(title)}] ${token}`)
}
