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

  const { stored, failedUploads, notUploaded } = isReview
    ? // The uploads of documents to review were canceled when the turn started.
      { stored: [], failedUploads: [], notUploaded: files }
    : await turn.waitWhileDelivering(draftUploads.waitForUploads(files, turn.deliverySignal))
  showStoredFilesInMessage(conversation, turn, stored, failedUploads)
  const attachments = { storedEarlier: stored, failedUploads }

  const mustStoreFiles =
    notUploaded.length > 0 &&
    (await turn.waitWhileDelivering(uploads.shouldUploadFirst(surface).catch(() => false)))
  if (!mustStoreFiles) return { ...attachments, storedNow: [], unstoredFiles: notUploaded }

  applyProgressEvent(conversation, turn, CHECKING_FILE)
  const destination = { surface, threadId, signal: turn.deliverySignal }
  const uploadFiles = () => uploads.store(notUploaded, destination)
  const storedNow = await turn.requestWithRetries(uploadFiles, isRateLimitError)
  showStoredFilesInMessage(conversation, turn, storedNow)
  return { ...attachments, storedNow, unstoredFiles: [] }
}

const CHECKING_FILE = {
  status: 'I’m checking and indexing the attached file before I use it.',
  category: 'documents',
  state: 'started',
  replace_key: 'current_activity',
}
