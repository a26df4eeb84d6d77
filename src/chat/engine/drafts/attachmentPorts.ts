import {
  getUploadPolicy,
  shouldUploadFilesBeforeRequest,
  uploadChatFiles,
} from '../../../files/index.ts'
import { MAX_WORK_MS } from '../answer/isRecentQuestionUnanswered.ts'
import type { DraftUploadResults, DraftUploadPort, UploadPort } from '../ports.ts'
import { parseNumericId } from '../../../lib/read.ts'
import {
  cancelDraftUpload,
  getDraftUpload,
  releaseDraftUploads,
  retainDraftUploads,
  waitForDraftUploads,
} from './draftUploads.ts'

/**
 * Uploads that started while the user was still writing. Retained uploads are part of a message, so
 * clearing the message field doesn't cancel them.
 */
const draftUploads: DraftUploadPort = {
  retain: retainDraftUploads,
  release: releaseDraftUploads,
  cancel(files) {
    releaseDraftUploads(files)
    files.forEach(cancelDraftUpload)
  },
  waitForUploads: resolveDraftAttachments,
}

/** Uploads of the other files, right before their message is sent. */
const uploads: UploadPort = {
  shouldUploadFirst: async (surface) =>
    shouldUploadFilesBeforeRequest(await getUploadPolicy(surface)),
  async store(files, to) {
    const remainingFiles = [...files]
    // Allow several minutes, because processing a long document takes time, and after a timeout the
    // user would have to start over.
    const uploadedFiles = await uploadChatFiles(files, { ...to, limitMs: MAX_WORK_MS })
    return uploadedFiles.flatMap(({ id, name, original_name }) => {
      // Match files by name. If none matches, take the first one, because the service probably lists
      // the files in the order in which they were sent.
      const index = remainingFiles.findIndex(
        (file) => file.name === original_name || file.name === name,
      )
      const [file] = remainingFiles.splice(Math.max(0, index), 1)
      const storedId = parseNumericId(id)
      return file && storedId ? [{ file, id: storedId }] : []
    })
  },
}

/** Everything that the chat engine needs to send files with a message. */
export const attachmentPorts = { draftUploads, uploads }

/** Waits for the uploads of the files. If aborted, deletes them from the service. */
async function resolveDraftAttachments(
  files: File[],
  signal: AbortSignal,
): Promise<DraftUploadResults> {
  retainDraftUploads(files)
  const filesWithUpload = files.filter(getDraftUpload)
  await Promise.race([waitForDraftUploads(filesWithUpload), waitUntilAborted(signal)])
  if (signal.aborted) {
    draftUploads.cancel(files)
    throw new DOMException('Send cancelled', 'AbortError')
  }
  const stored = filesWithUpload.flatMap((file) => {
    const id = getDraftUpload(file)?.id
    return id ? [{ file, id }] : []
  })
  const storedFiles = new Set(stored.map(({ file }) => file))
  return {
    stored,
    notUploaded: files.filter((file) => !filesWithUpload.includes(file)),
    failedUploads: filesWithUpload.filter((file) => !storedFiles.has(file)),
  }
}

const waitUntilAborted = (signal: AbortSignal) =>
  new Promise<void>((done) => {
    if (signal.aborted) return done()
    signal.addEventListener('abort', () => done(), { once: true })
  })
