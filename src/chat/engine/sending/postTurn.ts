/*
 * Turns one chat message into a form and posts it. `postTurn` awaits `gather`, which settles the
 * conversation ID, model, location and, through `attach`, the files, one after another, since the
 * files and the follow-ups need the ID. Only then does the request go out. Progress is kept on the
 * shared `turn`: `isPosted` is set as an attempt starts, `isTaken` once a response has arrived.
 */
import type { UploadSurface } from '../../../files/index.ts'
import { isOverLimit } from '../../../lib/http.ts'
import type { Conversation } from '../conversation.ts'
import { locateMessage } from './location.ts'
import { prepareConversation } from './prepareConversation.ts'
import { applyProgressEvent } from '../answer/progress.ts'
import { sendForm, type Attachments } from './sendForm.ts'
import { service } from '../service.ts'
import { noteStoredFiles } from './storedFiles.ts'
import type { Turn } from './turn.ts'

/**
 * Collects everything that belongs to a message and sends it. The body of the response isn't read
 * yet.
 */
export async function postTurn(conversation: Conversation, turn: Turn): Promise<Response> {
  const { files = [] } = turn.input
  // Drafts are canceled only if gathering fails. Once the form exists, a failing request leaves
  // them alone.
  const form = await gather(conversation, turn).catch((error: unknown) => {
    conversation.ports.drafts.cancel(files)
    throw error
  })
  conversation.unsent.markPosted(turn.requestId)
  const post = () => {
    // Set inside the closure, so that an attempt after a rate limit, which cleared the flag, sets
    // it again. The form is shared by the attempts, but the dispatch time is taken anew.
    turn.isPosted = true
    return service('/api/v2/chat/send', {
      method: 'POST',
      form,
      read: 'response',
      // An expired session leads to the sign-in page. The text is restored after signing in.
      retry419: false,
      signal: turn.delivery,
      headers: {
        Accept: 'text/event-stream, application/json',
        'X-Quorvin-Progress-Id': turn.progressId,
        'X-Client-Request-Id': turn.requestId,
        'X-QV-Client-Dispatch-Ms': String(Date.now()),
      },
    }).catch((failure: unknown) => {
      // A rate-limited message hasn't been sent. If the user sends another one first, this one must
      // not follow it.
      turn.isPosted = !isOverLimit(failure)
      throw failure
    })
  }
  const response = await turn.insist(post, isOverLimit)
  turn.isTaken = true
  // The user has moved on. The answer will be in the history.
  if (turn.isOver) response.body?.cancel().catch(() => {})
  else conversation.ports.followups.messageTaken()
  return response
}

async function gather(conversation: Conversation, turn: Turn): Promise<FormData> {
  const { ports } = conversation
  const { input, start } = turn
  const threadId = start.threadId ?? (await turn.deliver(prepareConversation(conversation, turn)))
  // Files the unsent message under its real ID before the slower steps, so that if one of them
  // fails, the message is found in this conversation.
  conversation.unsent.moveToThread([turn.requestId], threadId)
  const model = await turn.insist(() => turn.deliver(ports.model.forSend()))
  // A location that came with the input wins, and the device isn't asked.
  const findsLocation = !input.location && ports.sharesLocation()
  const location = findsLocation ? await turn.deliver(locateMessage()) : (input.location ?? null)
  const attachments = await attach(conversation, turn, threadId)
  return sendForm(turn, {
    threadId,
    model,
    location,
    attachments,
    isSpoken: ports.voice.isOn(),
    takesFollowups: !turn.isOver && ports.followups.start(turn.requestId, threadId),
  })
}

async function attach(
  conversation: Conversation,
  turn: Turn,
  threadId: number,
): Promise<Attachments> {
  const { drafts, uploads } = conversation.ports
  const { files = [], quickAction } = turn.input
  const isReview = quickAction === 'review_document'
  const surface: UploadSurface = isReview ? 'document_review' : 'chat_send'
  // A document to review bypasses the drafts, so all its files start out raw.
  const { stored, raw, unavailable } = isReview
    ? { stored: [], raw: files, unavailable: [] }
    : await turn.deliver(drafts.resolve(files, turn.delivery))
  const known = {
    draftIds: noteStoredFiles(conversation, turn, stored, unavailable),
    unavailable: unavailable.map(({ name }) => name),
  }
  // If the check fails, it counts as no, and the raw files travel in the form. With one stored and
  // one raw file, the result then keeps that one in `raw`; after a yes, it's uploaded here first
  // and `raw` is empty, so it isn't sent twice.
  if (raw.length === 0 || !(await turn.deliver(uploads.storesFirst(surface).catch(() => false))))
    return { ...known, storedIds: [], raw }

  applyProgressEvent(conversation, turn, CHECKING_FILE)
  const to = { surface, threadId, signal: turn.delivery }
  const store = () => turn.deliver(uploads.store(raw, to))
  const storedNow = await turn.insist(store, isOverLimit)
  return { ...known, storedIds: noteStoredFiles(conversation, turn, storedNow), raw: [] }
}

const CHECKING_FILE = {
  status: 'I’m checking and indexing the attached file before I use it.',
  category: 'documents',
  state: 'started',
  replace_key: 'current_activity',
}
