import type { SendInput } from '../../engine/contract.ts'
import type { ComposerState } from './contract.ts'
import { isNotBlank, type ComposerCore } from './core.ts'
import { removePhrase } from './phrases.ts'
import { changeTextByApp, createDraftReplacement } from './text.ts'

// When the app inserts a message into the composer, the user's own unsent message is stashed:
//
//                                         text              stashedText
//   The user types "Half a letter".       "Half a letter"   ""
//   The app inserts "Plan my day".        "Plan my day"     "Half a letter"
//   The user sends the inserted message.  "Half a letter"   ""
//
// The files and the mode of the user's message are stashed in the same way. The user can also
// restore the draft without sending the inserted message (`restoreReplacedText` in
// `improvePrompt.ts`).

/**
 * How long "Send" is ignored after the user's draft was restored, in ms. The second click of a
 * double click was meant for the text that was just sent, and not for the draft.
 */
const DOUBLE_CLICK_MS = 500

/** Replaces the text with an inserted one, and stashes the user's draft with its files and mode. */
export function replaceAndStashDraft(core: ComposerCore, input: SendInput): void {
  const { text, isPrepared = false, files = [] } = input
  const state = core.getState()
  const stashedText = [getTextWrittenByUser(state), state.stashedText]
    .filter((userText) => isNotBlank(userText) && userText !== text)
    .join('\n')
  changeTextByApp(core, text)
  core.setState({
    preparedText: isPrepared ? text : '',
    stashedText,
    replacement: createDraftReplacement(stashedText, text),
  })
  // Files without a text aren't stashed. They are sent with the inserted message.
  if (stashedText !== state.stashedText) stashFilesAndMode(core, files)
}

/** Stashes the mode and all files, except for those that belong to the inserted message. */
function stashFilesAndMode(core: ComposerCore, insertedFiles: readonly File[]): void {
  const { files, mode, stashedFilesAndMode } = core.getState()
  const userFiles = files.filter((file) => !includesSameFile(insertedFiles, file))
  if (userFiles.length === 0 && !mode) return
  core.setState({
    files: files.filter((file) => !userFiles.includes(file)),
    mode: null,
    stashedFilesAndMode: {
      files: [...userFiles, ...(stashedFilesAndMode?.files ?? [])],
      mode: mode ?? stashedFilesAndMode?.mode ?? null,
    },
  })
}

/**
 * Clears the text after it was sent, and restores the text of a stashed draft. Its files and mode
 * are restored later, when those of the sent message have been removed.
 */
export function clearTextAndRestoreDraft(core: ComposerCore): void {
  changeTextByApp(core, '')
  core.setState({ preparedText: '' })
  if (!core.getState().stashedText) return
  restoreStashedText(core)
  core.setFlagFor('wasDraftJustRestored', DOUBLE_CLICK_MS)
}

/** Moves the text of the stashed draft back into the field. */
export function restoreStashedText(core: ComposerCore): void {
  const { stashedText } = core.getState()
  core.setState({ text: stashedText, isTyped: true, stashedText: '', replacement: null })
}

/**
 * Restores the files and the mode of the user's draft. Does nothing while the text that belongs to
 * them is still stashed.
 */
export function restoreStashedFilesAndMode(core: ComposerCore): void {
  const { files, mode, stashedText, stashedFilesAndMode } = core.getState()
  if (stashedText || !stashedFilesAndMode) return
  core.setState({
    files: [...files, ...stashedFilesAndMode.files],
    mode: mode ?? stashedFilesAndMode.mode,
    stashedFilesAndMode: null,
  })
}

/** Removes the files and the mode that came with the inserted message. */
export function removeInsertedFilesAndMode(core: ComposerCore): void {
  const { files: insertedFiles = [], quickAction: insertedMode } = core.insertedInput ?? {}
  core.setState(({ files, mode }) => ({
    files: files.filter((file) => !includesSameFile(insertedFiles, file)),
    mode: mode === insertedMode ? null : mode,
  }))
}

/**
 * Removes a follow-up that was delivered while the draft was stashed, so that it isn't restored with
 * the draft.
 */
export function removeFollowupFromStash(core: ComposerCore, followup: string): void {
  const { replacement, stashedText } = core.getState()
  const original = removePhrase(replacement?.original ?? '', followup)
  core.setState({
    stashedText: removePhrase(stashedText, followup),
    replacement: replacement && isNotBlank(original) ? { ...replacement, original } : null,
  })
}

/**
 * Returns all text in the composer that the user has written, including the stashed draft. It is
 * saved when the page closes.
 */
export const getUserTextAndStashedDraft = (state: ComposerState): string =>
  [getTextWrittenByUser(state), state.stashedText].filter(isNotBlank).join('\n')

const getTextWrittenByUser = (state: ComposerState): string =>
  isAppWrittenTextUnedited(state) ? '' : state.text

export const isAppWrittenTextUnedited = ({ text, preparedText }: ComposerState): boolean =>
  isNotBlank(text) && text === preparedText

/** Whether the list contains the file or a copy of it. */
export const includesSameFile = (files: readonly File[], file: File): boolean =>
  files.some(({ name, size }) => name === file.name && size === file.size)
