import type { UploadSurface } from '../../../files/index.ts'
import { isRateLimitError } from '../../../lib/http.ts'
import { applyProgressEvent } from '../answer/progress.ts'
import type { Conversation } from '../conversation.ts'
import type { Attachments } from './sendForm.ts'
import { showStoredFilesInMessage } from './storedFiles.ts'
import type { Turn } from './turn.ts'

/**
 * Prepares the files of a message. Most uploads started while the user was still writing, so this
 * waits for them. The other files are uploaded now or, if the service allows it, sent with the
 * message itself.
 */
export async function prepareAttachments(
  conversation: Conversation,
  turn: Turn,
  threadId: number,
): Promise<Attachments> {
  const { draftUploads, uploads } = conversation.ports
  const { files = [], quickAction } = turn.input
  const isReview = quickAction === 'review_document'
  const surface: UploadSurface = isReview ? 'document_review' : 'chat_send'

  // The earlier upload of a document to review was canceled when the turn started.
  const {
    stored: storedEarlier,
    failedUploads,
    notUploaded,
  } = isReview
    ? { stored: [], failedUploads: [], notUploaded: files }
    : await turn.waitWhileDelivering(draftUploads.waitForUploads(files, turn.deliverySignal))
  showStoredFilesInMessage(conversation, turn, storedEarlier, failedUploads)

  const shouldUploadFirst =
    notUploaded.length > 0 &&
    (await turn.waitWhileDelivering(uploads.shouldUploadFirst(surface).catch(() => false)))
  if (!shouldUploadFirst) return { storedEarlier, failedUploads, storedNow: [], files: notUploaded }

  applyProgressEvent(conversation, turn, CHECKING_FILE)
  const destination = { surface, threadId, signal: turn.deliverySignal }
  const uploadFiles = () => turn.waitWhileDelivering(uploads.store(notUploaded, destination))
  const storedNow = await turn.requestWithRetries(uploadFiles, isRateLimitError)
  showStoredFilesInMessage(conversation, turn, storedNow)
  return { storedEarlier, failedUploads, storedNow, files: [] }
}

const CHECKING_FILE = {
  status: 'I’m checking and indexing the attached file before I use it.',
  category: 'documents',
  state: 'started',
  replace_key: 'current_activity',
}
