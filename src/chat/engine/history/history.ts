import { RequestError } from '../../../lib/http.ts'
import { pause } from '../../../lib/pause.ts'
import { cutText } from '../../../lib/text.ts'
import { findOpenThread, waitFor } from '../findOpenThread.ts'
import type { ChatState } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { fetchFileMetadataBatch } from './fileMetadata.ts'
import { filesIn, readHistory, requestStates, toChatMessage } from './historyMessages.ts'
import { GONE, LOAD_ERROR, localMessage } from '../localMessage.ts'
import { showProjectOf } from '../threads/foldersAndProjects.ts'
import { fieldsOf, idOf } from '../../../lib/read.ts'
import type { ChatMessage, ChatThread } from '../records.ts'
import { MAX_DELIVERY_MS } from '../sending/unsent.ts'
import { sentenceFor, service } from '../service.ts'
import { showTitle, titleOf, withTitle } from './title.ts'
import { addUnsent, keepLocalIds, keepUnsaved } from './mergeLocal.ts'

/**
 * Loads the stored messages of the open conversation and replaces the displayed ones. Returns
 * "gone" if the conversation was deleted or is no longer shared.
 */
export async function loadHistory(
  conversation: Conversation,
  threadId: number,
): Promise<'gone' | null> {
  if (conversation.getState().threadId !== threadId) return null
  const isSameVisit = conversation.captureVisit()
  const isNewestLoad = conversation.historyLoads.start()
  const isCurrent = () => isSameVisit() && isNewestLoad()
  conversation.setState({ historyLoading: true })
  try {
    await load(conversation, threadId, isCurrent)
    return null
  } catch (error) {
    if (!isCurrent()) return null
    console.error('Error loading chat history:', error)
    if (error instanceof RequestError && [403, 404].includes(error.status)) {
      markGone(conversation)
      return 'gone'
    }
    conversation.removeMessage(LOAD_ERROR)
    conversation.appendMessages(
      localMessage('assistant', sentenceFor(error, '⚙️ Error loading chat history.'), LOAD_ERROR),
    )
    return null
  } finally {
    if (isCurrent()) conversation.setState({ historyLoading: false })
  }
}

/**
 * Called when the conversation was deleted or is no longer shared. Its loaded messages stay
 * visible, and undelivered ones move to the next new conversation.
 */
export function markGone(conversation: Conversation): void {
  conversation.removeMessage(LOAD_ERROR)
  conversation.removeMessage(GONE)
  const { threadId } = conversation.getState()
  const left = conversation.unsent.inThread(threadId).map(({ requestId }) => requestId)
  conversation.unsent.moveToThread(left, null)
  conversation.appendMessages(localMessage('assistant', IS_GONE, GONE))
  conversation.listedThread = null
  if (threadId) conversation.threads.change(threadId, 'gone')
  void conversation.threads.load()
}

const IS_GONE = 'This conversation was deleted or is no longer shared with you.'

/**
 * Reloads the messages in the background, unless they are already loading. Sending a message
 * cancels it. Returns whether the messages are now those of the service.
 */
export async function reloadHistory(
  conversation: Conversation,
  threadId: number,
): Promise<boolean> {
  if (conversation.getState().historyLoading) return false
  const isSameVisit = conversation.captureVisit()
  const isNewestLoad = conversation.historyLoads.start()
  const isCurrent = () => isSameVisit() && isNewestLoad()
  await load(conversation, threadId, isCurrent)
  return isCurrent()
}

/** Displays what has happened to messages that were still being sent when the user left. */
export async function showUnsent(conversation: Conversation, threadId: number): Promise<void> {
  const { unsent } = conversation
  const isCurrent = conversation.captureVisit()
  const tellWithoutService = () => {
    if (isCurrent())
      conversation.setState(({ messages }) => ({
        messages: addUnsent(messages, unsent.inThread(threadId), unsent.underWay()),
      }))
    return true
  }
  const isQuiet = ({ historyLoading, isSending }: ChatState) => !historyLoading && !isSending
  // Sending a message may cancel the reload, so repeat it. Only the newest check does that, because
  // two would keep canceling each other.
  const isNewest = conversation.unsentLooks.start()
  while (isCurrent() && isNewest() && (await waitFor(conversation, isQuiet)))
    if (await reloadHistory(conversation, threadId).catch(tellWithoutService)) return
}

/** How long the messages wait for the title and the project, which can also appear later. */
const MAX_WAIT_MS = 1500

async function load(conversation: Conversation, threadId: number, isCurrent: () => boolean) {
  const { ports, unsent } = conversation
  // Messages that are still being sent may reach the service after this request.
  const beingSent = unsent.underWay()
  const hasOrphans = unsent.hasOrphans(threadId)
  const reply = await service('/api/chat/history', {
    query: { thread_id: threadId },
    cache: 'no-store',
    timeoutMs: 30_000,
  })
  if (!isCurrent()) return
  const owner = fieldsOf(reply['thread'])['id']
  if (owner !== undefined && idOf(owner) !== threadId)
    throw new Error('History response belongs to a different conversation')

  const stored = readHistory(reply['messages'])
  unsent.remove(stored.map(({ client_request_id }) => client_request_id))
  if (Array.isArray(reply['followup_runs']))
    ports.followups.hydrate(threadId, reply['followup_runs'])
  ports.background.restore(threadId, stored)

  const [files] = await Promise.all([
    fetchFileMetadataBatch(filesIn(stored)),
    Promise.race([showTitleAndProject(conversation, threadId), pause(MAX_WAIT_MS)]),
  ])
  if (!isCurrent()) return
  const feedback = fieldsOf(reply['feedback'])
  const messages = stored.map((message, index) =>
    toChatMessage(message, index, { threadId, files, feedback }),
  )
  const title =
    messages.length > 0 ? (titleOf(findOpenThread(conversation)) ?? titleFrom(messages)) : null
  const states = requestStates(reply)
  // The service may store a question only together with its answer, so running requests count as
  // delivered.
  const atWork = new Set([...states.keys()].filter((id) => states.get(id) === 'running'))
  conversation.returnToField(threadId, new Set([...beingSent, ...atWork]))
  const shown = withoutWrongApologies(conversation.getState().messages, states)
  const own = keepUnsaved(keepLocalIds(messages, shown), shown)
  const all = addUnsent(own, unsent.inThread(threadId), beingSent, atWork)
  conversation.setState({ messages: withTitle(all, title), filing: {} })
  if (hasOrphans) void showUnsentLater(conversation, threadId)
}

/** Waits until it's certain whether messages that were sent before a reload have arrived. */
async function showUnsentLater(conversation: Conversation, threadId: number): Promise<void> {
  const isCurrent = conversation.captureVisit()
  await pause(MAX_DELIVERY_MS)
  if (isCurrent()) await showUnsent(conversation, threadId)
}

/**
 * Removes error messages of requests that the service is still working on. Its own records replace
 * them.
 */
function withoutWrongApologies(
  shown: readonly ChatMessage[],
  states: ReturnType<typeof requestStates>,
) {
  const isWrong = ({ hasFailed, clientRequestId = '' }: ChatMessage) =>
    hasFailed && states.get(clientRequestId) === 'running'
  const wrong = new Set(shown.filter(isWrong).map(({ clientRequestId }) => clientRequestId))
  return shown.filter(({ clientRequestId }) => !clientRequestId || !wrong.has(clientRequestId))
}

async function showTitleAndProject(conversation: Conversation, threadId: number): Promise<void> {
  const isSameVisit = conversation.captureVisit()
  const thread = await findThread(conversation, threadId)
  if (!isSameVisit()) return
  // The messages may already be displayed without a title.
  showTitle(conversation, thread)
  await showProjectOf(conversation, idOf(thread?.project_id), isSameVisit)
}

async function findThread(conversation: Conversation, threadId: number) {
  const { threads } = conversation
  const isWanted = ({ id }: ChatThread) => id === threadId
  return (
    findOpenThread(conversation) ??
    (await threads.whenLoaded()).find(isWanted) ??
    (await threads.load()).find(isWanted)
  )
}

function titleFrom(messages: readonly ChatMessage[]): string {
  const question = messages.find(({ role }) => role === 'user')?.content ?? ''
  const start = cutText(question, 50).replace(/<[^>]*>/g, '')
  return start.trim() || 'New conversation'
}
