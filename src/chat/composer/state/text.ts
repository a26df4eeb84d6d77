import { removeReferenceSyntaxFromTitle } from '../../../files/index.ts'
import { TIME_TO_NOTICE_TEXT_MS } from '../../../kit/page/typing.ts'
import type { ComposerState } from './contract.ts'
import { isNotBlank, type ComposerCore } from './core.ts'
import { cancelPromptImprovement, showPromptBuilderHintOnce } from './promptBuilder.ts'

/**
 * How long "Send" is ignored after the user's draft was restored, in ms. The second click of a
 * double click was meant for the text that was just sent, and not for the draft.
 */
const DOUBLE_CLICK_MS = 500

type TextChange = string | ((text: string) => string)

/**
 * Applies a change of the text made by the user. If the prompt builder had rewritten the text, the
 * original can still be restored.
 */
export function onTypedChange(core: ComposerCore, change: TextChange): void {
  changeComposerText(core, change, true)
  showPromptBuilderHintOnce(core)
}

/**
 * Changes the text on behalf of the app, for example to clear it after sending. For changes by the
 * user, call `onTypedChange`.
 */
export const changeTextByApp = (core: ComposerCore, change: TextChange): void =>
  changeComposerText(core, change, false)

/**
 * Replaces the text in the message field at the request of another part of the app. The user's
 * draft is stashed, so that it can be restored.
 */
export function replaceTextAndStashDraft(
  core: ComposerCore,
  text: string,
  isWrittenByApp: boolean,
): void {
  if (!isNotBlank(text)) return
  const userTexts = [getTextWrittenByUser(core.getState()), core.getState().stashedText]
  const stashedText = userTexts.filter((words) => isNotBlank(words) && words !== text).join('\n')
  changeTextByApp(core, text)
  core.setState({
    preparedText: isWrittenByApp ? text : '',
    stashedText,
    undo: stashedText ? { original: stashedText, rewritten: text } : null,
  })
}

/** Clears the text after it was sent, and restores a stashed draft. */
export function clearTextAndRestoreDraft(core: ComposerCore): void {
  changeTextByApp(core, '')
  const { stashedText } = core.getState()
  core.setState({ preparedText: '' })
  if (!stashedText) return
  core.setState({ text: stashedText, isTyped: true, stashedText: '', undo: null })
  core.setFlagFor('wasDraftJustRestored', DOUBLE_CLICK_MS)
}

export const isAppWrittenTextUnedited = ({ text, preparedText }: ComposerState): boolean =>
  isNotBlank(text) && text === preparedText

const getTextWrittenByUser = (state: ComposerState): string =>
  isAppWrittenTextUnedited(state) ? '' : state.text

/**
 * Returns all text in the composer that the user has written, including the draft that was set
 * aside for a text inserted by the app. It is saved when the page closes.
 */
export const getUserTextAndStashedDraft = (state: ComposerState): string =>
  [getTextWrittenByUser(state), state.stashedText].filter(isNotBlank).join('\n')

function changeComposerText(core: ComposerCore, change: TextChange, isTyped: boolean): void {
  const { text, undo, stashedText } = core.getState()
  const newText = typeof change === 'string' ? change : change(text)
  if (newText === text) return
  cancelPromptImprovement(core)
  // If the user deletes the inserted text, offer to restore the stashed draft.
  const draftUndo =
    stashedText && !isNotBlank(newText) ? { original: stashedText, rewritten: newText } : null
  core.setState({ text: newText, isTyped, undo: isTyped && isNotBlank(newText) ? undo : draftUndo })
}

/** Appends text to the draft, on a new line. */
function appendLine(draft: string, text: string): string {
  if (!isNotBlank(draft)) return text
  return draft.endsWith('\n') ? draft + text : `${draft}\n${text}`
}

/**
 * Appends text on a new line. Unlike `replaceTextAndStashDraft`, it keeps the current text even if
 * the app has written it, because such a text may refer to a file.
 */
export const appendTextOnNewLine = (core: ComposerCore, text: string): void =>
  changeTextByApp(core, (draft) => appendLine(draft, text))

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

/**
 * Remembers that `text` was submitted. Text that the user types right after it is a new message, so
 * it starts on a new line. See `lastSubmittedText`.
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
