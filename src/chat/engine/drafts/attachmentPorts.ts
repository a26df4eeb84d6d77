import {
  getUploadPolicy,
  shouldUploadFilesBeforeRequest,
  uploadChatFiles,
} from '../../../files/index.ts'
import { MAX_WORK_MS } from '../answer/isRecentQuestionUnanswered.ts'
import type { DraftUploadPort, UploadPort } from '../ports.ts'
import { parseNumericId } from '../../../lib/read.ts'
import {
  releaseAndCancelDraftUploads,
  releaseDraftUploads,
  retainDraftUploads,
} from './draftUploads.ts'
import { resolveDraftAttachments } from './resolveDraftAttachments.ts'

/** Uploads that started while the user was still writing. */
const draftUploads: DraftUploadPort = {
  retain: retainDraftUploads,
  release: releaseDraftUploads,
  cancel: releaseAndCancelDraftUploads,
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
