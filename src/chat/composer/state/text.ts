import { removeReferenceSyntaxFromTitle } from '../../../files/index.ts'
import type { ComposerState } from './contract.ts'
import { isNotBlank, type ComposerCore } from './core.ts'
import { cancelPromptImprovement, showPromptBuilderHintOnce } from './promptBuilder.ts'

/**
 * Applies a change of the text made by the user. If the app had replaced the user's text, the
 * original can still be restored.
 */
export function changeTextByUser(core: ComposerCore, text: string): void {
  const { replacement } = core.getState()
  changeText(core, text, { isTyped: true, replacement })
  showPromptBuilderHintOnce(core)
}

/** Changes the text on behalf of the app, for example to clear it after sending. */
export const changeTextByApp = (core: ComposerCore, text: string): void =>
  changeText(core, text, { isTyped: false, replacement: null })

function changeText(
  core: ComposerCore,
  text: string,
  { isTyped, replacement }: Pick<ComposerState, 'isTyped' | 'replacement'>,
): void {
  const { text: previousText, stashedText } = core.getState()
  if (text === previousText) return
  cancelPromptImprovement(core)
  core.setState({
    text,
    isTyped,
    // While the field is empty, offer to restore the user's stashed draft, if there is one.
    replacement: isNotBlank(text) ? replacement : createDraftReplacement(stashedText, text),
  })
}

/** Lets the user restore the stashed draft, which `text` has replaced. */
export const createDraftReplacement = (
  stashedText: string,
  text: string,
): ComposerState['replacement'] => (stashedText ? { original: stashedText, rewritten: text } : null)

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
  changeTextByApp(core, appendLine(core.getState().text, text))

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
