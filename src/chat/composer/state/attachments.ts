import { getUploadPolicy, validateUploadFiles } from '../../../files/index.ts'
import { alertUser } from '../../../kit/page/browserDialogs.ts'
import { getNativeBridge } from '../../../lib/session.ts'
import { normalizeUnicodeInFileNames } from '../../../lib/normalizeUnicodeInFileNames.ts'
import { cancelDraftUpload, startDraftUpload } from '../../engine/drafts/draftUploads.ts'
import type { ComposerState } from './contract.ts'
import { focusTextField, isNotBlank, type ComposerCore } from './core.ts'
import { appendFileReference, changeTextByApp } from './text.ts'

/** Pasted text with at least this many characters is attached as a file. */
const LONG_PASTE_LENGTH = 12_000
export const ONE_DOCUMENT = 'Full Document Review accepts one document at a time.'
const STORED_FILE_NOT_ALLOWED =
  'Full Document Review requires one file uploaded through the Document Review action. Remove Document Review to discuss an existing My Files document in ordinary chat.'

/** Attaches files that were chosen, dropped or photographed. */
export function attachFiles(core: ComposerCore, files: readonly File[]): void {
  if (files.length === 0) return
  const reviewError = getReviewFileCountError(core.getState(), files.length)
  if (reviewError) alertUser(reviewError)
  else attachValidFiles(core, files)
}

/**
 * Attaches the files that pass the upload checks and shows an alert for the others. Returns whether
 * any file was attached.
 */
function attachValidFiles(
  core: ComposerCore,
  files: readonly File[],
  allowedExtensions?: readonly string[],
): boolean {
  loadUploadPolicy(core)
  const { policy, files: attachedFiles } = core.getState()
  const { accepted, errors } = validateUploadFiles(
    normalizeUnicodeInFileNames(files),
    policy,
    attachedFiles,
    allowedExtensions,
  )
  if (errors.length > 0) alertUser(errors.join('\n'))
  if (accepted.length > 0) core.setState({ files: [...attachedFiles, ...accepted] })
  return accepted.length > 0
}

function getReviewFileCountError(
  { mode, files }: ComposerState,
  newFileCount: number,
): string | null {
  if (mode !== 'review_document') return null
  if (files.length > 0)
    return `${ONE_DOCUMENT} Remove the existing attachment before selecting another file.`
  if (newFileCount === 1) return null
  return `${ONE_DOCUMENT} Select one file, or use Routines for a structured multi-document comparison.`
}

export function removeAttachedFile(core: ComposerCore, file: File): void {
  core.setState(({ files }) => ({ files: files.filter((other) => other !== file) }))
}

/**
 * Attaches pasted files, and long texts as a file. Returns false if there is nothing to attach, so
 * that the browser inserts the pasted text.
 */
export function attachPastedFilesOrLongText(core: ComposerCore, clipboard: DataTransfer): boolean {
  const { mode, files: attachedFiles } = core.getState()
  const isReview = mode === 'review_document'
  const files = isTextWithPicture(clipboard) ? [] : [...clipboard.files]
  if (files.length > 0) {
    // Don't show an alert, because the browser may still insert the text of the clipboard.
    if (isReview && (attachedFiles.length > 0 || files.length > 1)) return false
    return attachValidFiles(core, files)
  }
  const text = clipboard.getData('text/plain')
  if (text.length < LONG_PASTE_LENGTH) return false
  if (isReview && attachedFiles.length > 0) {
    alertUser(`${ONE_DOCUMENT} Remove the existing attachment before adding pasted text.`)
    return false
  }
  const time = new Date().toISOString().replace(/[:.]/g, '-')
  const file = new File([text], `pasted-text-${time}.txt`, { type: 'text/plain' })
  return attachValidFiles(core, [file], ['txt'])
}

/**
 * Whether the clipboard contains text and an image of that text. Office apps add such an image when
 * text or cells are copied.
 */
const isTextWithPicture = (clipboard: DataTransfer): boolean =>
  clipboard.getData('text/html') !== '' &&
  isNotBlank(clipboard.getData('text/plain')) &&
  [...clipboard.files].every(({ type }) => type.startsWith('image/'))

/**
 * Inserts a reference to a file into the text of the message. The service has already stored the
 * file, so it isn't uploaded again.
 */
export function attachStoredFile(core: ComposerCore, fileId: number, title: string): void {
  if (core.getState().mode === 'review_document') return alertUser(STORED_FILE_NOT_ALLOWED)
  changeTextByApp(core, appendFileReference(core.getState().text, fileId, title))
  focusTextField(core)
}

/**
 * Attaches files that were shared by other apps or scanned by the phone. If a document review can't
 * accept them yet, they are queued, and an alert explains this once.
 */
export function attachFilesFromPhone(core: ComposerCore): void {
  const newFiles = getNativeBridge()?.takePendingAttachments() ?? []
  const files = [...core.queuedNativeFiles, ...newFiles]
  if (files.length === 0) return
  const reviewError = getReviewFileCountError(core.getState(), files.length)
  core.queuedNativeFiles = reviewError ? files : []
  if (!reviewError) attachValidFiles(core, files)
  else if (newFiles.length > 0) alertUser(reviewError)
}

/** Loads the upload limits. Until they have loaded, files are accepted without checks. */
export function loadUploadPolicy(core: ComposerCore): void {
  if (core.getState().policy) return
  getUploadPolicy().then(
    (policy) => core.setState({ policy }),
    () => {},
  )
}

/**
 * Uploads files as soon as they are attached, if the service supports that. Cancels the upload when
 * a file is removed.
 */
export function startOrCancelDraftUploads(core: ComposerCore, previousState: ComposerState): void {
  const state = core.getState()
  for (const file of previousState.files)
    if (!state.files.includes(file) || !shouldUploadOnSelect(state)) cancelDraftUpload(file)
  if (shouldUploadOnSelect(state))
    for (const file of state.files) startDraftUpload(file, core.chat.model.getSelected())
}

/**
 * Whether files are uploaded as soon as they are attached. In a document review, they are only
 * uploaded after the user has clicked "Send".
 */
const shouldUploadOnSelect = ({ policy, mode }: ComposerState) =>
  policy?.lifecycle?.upload_on_select === true && mode !== 'review_document'
