import { RequestError } from '../../../lib/http.ts'
import { pause } from '../../../lib/pause.ts'
import type { Conversation } from '../conversation.ts'
import type { HistoryMessage } from '../records.ts'
import { fetchFileMetadataBatch } from './fileMetadata.ts'
import {
  getMessageFileIds,
  readHistoryMessages,
  getRunningRequestIds,
  toChatMessage,
} from './historyMessages.ts'
import { LOAD_ERROR_MESSAGE_ID, showAppMessage } from '../localMessage.ts'
import { toObjectOrEmpty, parseNumericId, type Fields } from '../../../lib/read.ts'
import { getSessionErrorMessage, sendRequest } from '../service.ts'
import { refreshAfterDeliveryTimeout } from './refreshUnconfirmedMessages.ts'
import { showThreadTitleAndProject } from './showThreadTitleAndProject.ts'
import { showStoredMessages } from './showStoredMessages.ts'
import { handleUnavailableConversation } from './handleUnavailableConversation.ts'

/**
 * Loads the stored messages of the open conversation and replaces the displayed ones. Returns
 * "gone" if the conversation was deleted or is no longer shared. Otherwise returns null, even after
 * other errors, which are displayed in the conversation.
 */
export async function loadHistory(
  conversation: Conversation,
  threadId: number,
): Promise<'gone' | null> {
  if (conversation.getState().threadId !== threadId) return null
  const isStillNeeded = startHistoryLoad(conversation)
  conversation.setState({ historyLoading: true })
  try {
    await loadAndShowMessages(conversation, threadId, isStillNeeded)
    return null
  } catch (error) {
    if (!isStillNeeded()) return null
    console.error('Error loading chat history:', error)
    if (error instanceof RequestError && [403, 404].includes(error.status)) {
      handleUnavailableConversation(conversation)
      return 'gone'
    }
    const text = getSessionErrorMessage(error, '⚙️ Error loading chat history.')
    showAppMessage(conversation, LOAD_ERROR_MESSAGE_ID, text)
    return null
  } finally {
    if (isStillNeeded()) conversation.setState({ historyLoading: false })
  }
}

/**
 * Reloads the messages in the background, unless they are already loading. Sending a message
 * cancels the reload. Returns whether the displayed messages were updated.
 */
export async function reloadHistory(
  conversation: Conversation,
  threadId: number,
): Promise<boolean> {
  if (conversation.getState().historyLoading) return false
  const isStillNeeded = startHistoryLoad(conversation)
  await loadAndShowMessages(conversation, threadId, isStillNeeded)
  return isStillNeeded()
}

/**
 * Cancels pending loads. Returns a function that checks whether the response of the new one is still
 * needed: not if another load has started, or if the user has left the conversation.
 */
function startHistoryLoad(conversation: Conversation): () => boolean {
  const isSameVisit = conversation.createVisitCheck()
  const isNewestLoad = conversation.historyLoads.start()
  return () => isSameVisit() && isNewestLoad()
}

/**
 * How long to wait for the conversation's title and project, in ms, before its messages are
 * displayed without them.
 */
const MAX_TITLE_WAIT_MS = 1500

async function loadAndShowMessages(
  conversation: Conversation,
  threadId: number,
  isStillNeeded: () => boolean,
) {
  const { unconfirmedMessages } = conversation
  // Remember which messages are still being sent. They may reach the service after this request,
  // and are then missing in the response.
  const pendingIds = unconfirmedMessages.getPendingIds()
  const wasSendingBeforePageReload = unconfirmedMessages.wasSendingBeforePageReload(threadId)

  const response = await sendRequest('/api/chat/history', {
    query: { thread_id: threadId },
    cache: 'no-store',
    timeoutMs: 30_000,
  })
  if (!isStillNeeded()) return
  throwIfFromOtherThread(response, threadId)

  const historyMessages = readHistoryMessages(response['messages'])
  unconfirmedMessages.markReceived(
    historyMessages.map(({ client_request_id }) => client_request_id),
  )
  restoreFollowupsAndBackgroundTasks(conversation, threadId, response, historyMessages)

  const [files] = await Promise.all([
    fetchFileMetadataBatch(getMessageFileIds(historyMessages)),
    // Wait for the title and project, too, but only for a short time.
    Promise.race([showThreadTitleAndProject(conversation, threadId), pause(MAX_TITLE_WAIT_MS)]),
  ])
  if (!isStillNeeded()) return
  const feedback = toObjectOrEmpty(response['feedback'])
  const storedMessages = historyMessages.map((message, index) =>
    toChatMessage(message, index, { threadId, files, feedback }),
  )
  const runningIds = getRunningRequestIds(response)
  showStoredMessages(conversation, threadId, storedMessages, { pendingIds, runningIds })
  // After the timeout, messages from before the page reload no longer count as being sent. The next
  // load is therefore the last one.
  if (wasSendingBeforePageReload) void refreshAfterDeliveryTimeout(conversation, threadId)
}

function throwIfFromOtherThread(response: Fields, threadId: number) {
  const responseThreadId = toObjectOrEmpty(response['thread'])['id']
  if (responseThreadId !== undefined && parseNumericId(responseThreadId) !== threadId)
    throw new Error('History response belongs to a different conversation')
}

function restoreFollowupsAndBackgroundTasks(
  { ports, background }: Conversation,
  threadId: number,
  response: Fields,
  historyMessages: readonly HistoryMessage[],
) {
  const followupRuns = response['followup_runs']
  if (Array.isArray(followupRuns)) ports.followups.addRunsFromHistory(threadId, followupRuns)
  background?.restore(threadId, historyMessages)
}
