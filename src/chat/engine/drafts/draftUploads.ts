import { createUuid } from '../../../lib/ids.ts'
import {
  abortAndDeleteUpload,
  checkDraftUpload,
  notifyDraftChange,
  updateDraftUpload,
  type DraftUpload,
  type UploadEntry,
} from './draftUploadStatus.ts'
import { uploadFileWithRetries } from './uploadFileWithRetries.ts'

/** The uploads that were started while the user was still writing. */
const entries = new WeakMap<File, UploadEntry>()

export const getDraftUpload = (file: File): DraftUpload | undefined => entries.get(file)?.upload

/** Starts to upload a file, unless its upload was already started. */
export function startDraftUpload(file: File, model?: string): void {
  if (entries.has(file)) return
  const entry: UploadEntry = {
    file,
    token: createUuid(),
    upload: {
      phase: 'uploading',
      percent: 0,
      id: null,
      hasLimitedPreview: false,
      error: null,
      isInMessage: false,
    },
    whenFinished: Promise.resolve(),
    cancelController: new AbortController(),
    stopPoll: null,
  }
  entries.set(file, entry)
  entry.whenFinished = uploadFileWithRetries(entry, model)
}

/** Cancels the upload and deletes the file from the service. */
export function cancelDraftUpload(file: File): void {
  const entry = entries.get(file)
  if (!entry || entry.upload.isInMessage) return
  abortAndDeleteUpload(entry)
  entries.delete(file)
  notifyDraftChange()
}

export function retryDraftUpload(file: File, model?: string): void {
  const entry = entries.get(file)
  if (!entry || entry.upload.isInMessage || entry.upload.phase !== 'failed') return
  const hasPreparationFailed = entry.upload.id !== null
  if (hasPreparationFailed) {
    // The service has stored the file, so upload it again as a new one.
    cancelDraftUpload(file)
    startDraftUpload(file, model)
    return
  }
  updateDraftUpload(entry, { phase: 'uploading', error: null })
  entry.whenFinished = uploadAgainUnlessReceived(entry, model)
}

/** The response to the failed upload may have been lost, although the service has the file. */
async function uploadAgainUnlessReceived(entry: UploadEntry, model: string | undefined) {
  const isReceived = await checkDraftUpload(entry).catch(() => false)
  if (!isReceived) await uploadFileWithRetries(entry, model)
}

/** Marks the uploads as part of a message, so that clearing the composer doesn't cancel them. */
export const retainDraftUploads = (files: readonly File[]): void =>
  markUploadsInMessage(files, true)

/**
 * Marks the uploads as no longer part of a message after it was rejected. Users can cancel and
 * retry them again.
 */
export const releaseDraftUploads = (files: readonly File[]): void =>
  markUploadsInMessage(files, false)

/** Cancels uploads even if they are part of a message. */
export function releaseAndCancelDraftUploads(files: readonly File[]): void {
  releaseDraftUploads(files)
  files.forEach(cancelDraftUpload)
}

function markUploadsInMessage(files: readonly File[], isInMessage: boolean): void {
  for (const file of files) {
    const entry = entries.get(file)
    if (entry) updateDraftUpload(entry, { isInMessage })
  }
}

/** Resolves when the uploads of these files have succeeded or failed. */
export async function waitForDraftUploads(files: readonly File[]): Promise<void> {
  await Promise.all(files.flatMap((file) => entries.get(file)?.whenFinished ?? []))
}
