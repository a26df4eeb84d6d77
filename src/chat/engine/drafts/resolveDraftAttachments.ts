import type { DraftUploadResults } from '../ports.ts'
import {
  getDraftUpload,
  releaseAndCancelDraftUploads,
  retainDraftUploads,
  waitForDraftUploads,
} from './draftUploads.ts'

/**
 * Waits until the uploads of a message's files have succeeded or failed, and returns which files are
 * stored. If aborted, cancels the uploads.
 */
export async function resolveDraftAttachments(
  files: File[],
  signal: AbortSignal,
): Promise<DraftUploadResults> {
  retainDraftUploads(files)
  const filesWithUpload = files.filter(getDraftUpload)
  await Promise.race([waitForDraftUploads(filesWithUpload), waitUntilAborted(signal)])
  if (signal.aborted) {
    releaseAndCancelDraftUploads(files)
    throw new DOMException('Send cancelled', 'AbortError')
  }
  const results: DraftUploadResults = { stored: [], notUploaded: [], failedUploads: [] }
  for (const file of files) {
    const id = getDraftUpload(file)?.id
    if (!filesWithUpload.includes(file)) results.notUploaded.push(file)
    else if (id) results.stored.push({ file, id })
    else results.failedUploads.push(file)
  }
  return results
}

const waitUntilAborted = (signal: AbortSignal) =>
  new Promise<void>((done) => {
    if (signal.aborted) return done()
    signal.addEventListener('abort', () => done(), { once: true })
  })
