import type { SendInput } from '../../engine/contract.ts'
import { attachFiles } from './attachments.ts'
import { isNotBlank, type ComposerCore } from './core.ts'
import { includesSameFile, replaceAndStashDraft } from './stash.ts'
import { forgetSubmittedText } from './submittedText.ts'
import { changeTextByUser } from './text.ts'

/**
 * Puts a message into the composer: one that another part of the app has prepared, or one that
 * couldn't be sent. The user's own draft is stashed until the inserted message has been sent.
 */
export function insertMessageIntoComposer(core: ComposerCore, input: SendInput): void {
  const { text, files = [], quickAction } = input
  core.insertedInput = input
  // The inserted text may be the one that was just submitted. What the user adds to it belongs to
  // it, and must not start on a new line.
  forgetSubmittedText(core)
  if (isNotBlank(text)) replaceAndStashDraft(core, input)
  if (quickAction) core.setState({ mode: quickAction })
  reattachFilesAsNewUploads(core, files)
}

/**
 * Puts the text and files of undelivered messages back into the composer. Text that is already in
 * the field isn't inserted again.
 */
export function restoreUnsentInputs(core: ComposerCore, inputs: readonly SendInput[]): void {
  const { text: currentText } = core.getState()
  // Remove duplicates, because a message that was rejected and sent again is listed twice.
  const texts = [...new Set(inputs.map(({ text }) => text))]
  prependUnsentText(core, texts.filter((text) => !currentText.includes(text)).join('\n'))
  reattachFilesAsNewUploads(
    core,
    inputs.flatMap(({ files = [] }) => files),
  )
  const unsentMode = inputs.findLast(({ quickAction }) => quickAction)?.quickAction
  const { mode, files } = core.getState()
  // A document review accepts only one file.
  const hasTooManyFiles = unsentMode === 'review_document' && files.length > 1
  if (unsentMode && !mode && !hasTooManyFiles) core.setState({ mode: unsentMode })
}

/**
 * Puts the text of a rejected message back into the field, above everything that was typed since.
 */
export function prependUnsentText(core: ComposerCore, text: string): void {
  const { text: currentText } = core.getState()
  changeTextByUser(core, [text, currentText].filter(Boolean).join('\n'))
}

/**
 * Attaches copies of the files, so that they are uploaded again. The previous uploads belong to the
 * failed message and can't be reused.
 */
function reattachFilesAsNewUploads(core: ComposerCore, files: readonly File[]): void {
  const { files: attachedFiles } = core.getState()
  const missingFiles = files.filter((file) => !includesSameFile(attachedFiles, file))
  attachFiles(
    core,
    missingFiles.map((file) => new File([file], file.name, file)),
  )
}
