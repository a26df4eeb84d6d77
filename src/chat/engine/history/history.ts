import { RequestError } from '../../../lib/http.ts'
import { pause } from '../../../lib/pause.ts'
import { findOpenThread, waitForChatState } from '../findOpenThread.ts'
import type { ChatState } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { fetchFileMetadataBatch } from './fileMetadata.ts'
import {
  getMessageFileIds,
  readHistoryMessages,
  getFollowupRunStatuses,
  toChatMessage,
} from './historyMessages.ts'
import { GONE_MESSAGE_ID, LOAD_ERROR_MESSAGE_ID, localMessage } from '../localMessage.ts'
import { toObjectOrEmpty, parseNumericId } from '../../../lib/read.ts'
import type { ChatMessage } from '../records.ts'
import { MAX_DELIVERY_MS } from '../sending/unsent.ts'
import { getSessionErrorMessage, sendRequest } from '../service.ts'
import {
  getCustomThreadTitle,
  getTitleFromFirstQuestion,
  replaceSystemMessagesWithTitle,
} from './title.ts'
import {
  insertUnsentMessages,
  keepIdsOfShownMessages,
  mergeUnstoredMessages,
  removeOutdatedErrors,
} from './mergeLocal.ts'
import { showThreadTitleAndProject } from './showThreadTitleAndProject.ts'

/**
 * Loads the stored messages of the open conversation and replaces the displayed ones. Returns
 * "gone" if the conversation was deleted or is no longer shared.
 */
export async function loadHistory(
  conversation: Conversation,
  threadId: number,
): Promise<'gone' | null> {
  if (conversation.getState().threadId !== threadId) return null
  const isSameVisit = conversation.createVisitCheck()
  const isNewestLoad = conversation.historyLoads.start()
  const isHistoryLoadCurrent = () => isSameVisit() && isNewestLoad()
  conversation.setState({ historyLoading: true })
  try {
    await loadAndShowMessages(conversation, threadId, isHistoryLoadCurrent)
    return null
  } catch (error) {
    if (!isHistoryLoadCurrent()) return null
    console.error('Error loading chat history:', error)
    if (error instanceof RequestError && [403, 404].includes(error.status)) {
      handleUnavailableConversation(conversation)
      return 'gone'
    }
    conversation.removeMessage(LOAD_ERROR_MESSAGE_ID)
    conversation.appendMessages(
      localMessage(
        'assistant',
        getSessionErrorMessage(error, '⚙️ Error loading chat history.'),
        LOAD_ERROR_MESSAGE_ID,
      ),
    )
    return null
  } finally {
    if (isHistoryLoadCurrent()) conversation.setState({ historyLoading: false })
  }
}

/**
 * Called when the conversation was deleted or is no longer shared. Its loaded messages stay
 * visible, and undelivered ones move to the next new conversation.
 */
export function handleUnavailableConversation(conversation: Conversation): void {
  conversation.removeMessage(LOAD_ERROR_MESSAGE_ID)
  conversation.removeMessage(GONE_MESSAGE_ID)
  const { threadId } = conversation.getState()
  const undeliveredIds = conversation.unsentMessages
    .getMessagesInThread(threadId)
    .map(({ requestId }) => requestId)
  conversation.unsentMessages.moveToThread(undeliveredIds, null)
  conversation.appendMessages(localMessage('assistant', GONE_TEXT, GONE_MESSAGE_ID))
  conversation.listedThread = null
  if (threadId) conversation.threads.change(threadId, 'gone')
  void conversation.threads.load()
}

const GONE_TEXT = 'This conversation was deleted or is no longer shared with you.'

/**
 * Reloads the messages in the background, unless they are already loading. Sending a message
 * cancels the reload. Returns whether the displayed messages were updated.
 */
export async function reloadHistory(
  conversation: Conversation,
  threadId: number,
): Promise<boolean> {
  if (conversation.getState().historyLoading) return false
  const isSameVisit = conversation.createVisitCheck()
  const isNewestLoad = conversation.historyLoads.start()
  const isReloadCurrent = () => isSameVisit() && isNewestLoad()
  await loadAndShowMessages(conversation, threadId, isReloadCurrent)
  return isReloadCurrent()
}

/**
 * Updates the status of messages that were still being sent when the user left the conversation or
 * reloaded the page.
 */
export async function refreshUnsentMessages(
  conversation: Conversation,
  threadId: number,
): Promise<void> {
  const { unsentMessages } = conversation
  const isCurrent = conversation.createVisitCheck()
  const showUnsentMessages = () => {
    if (isCurrent())
      conversation.setState(({ messages }) => ({
        messages: insertUnsentMessages(
          messages,
          unsentMessages.getMessagesInThread(threadId),
          unsentMessages.getPendingIds(),
        ),
      }))
  }
  const isChatIdle = ({ historyLoading, isSending }: ChatState) => !historyLoading && !isSending
  // Repeat the reload until it succeeds, because sending a message can cancel it. Only the newest
  // check does this, because two would keep canceling each other.
  const isNewestCheck = conversation.unsentChecks.start()
  while (isCurrent() && isNewestCheck() && (await waitForChatState(conversation, isChatIdle))) {
    try {
      const isReloaded = await reloadHistory(conversation, threadId)
      if (isReloaded) return
    } catch {
      // At least display the unsent messages if the stored ones can't be loaded.
      showUnsentMessages()
      return
    }
  }
}

/**
 * How long to wait for the conversation's title and project, in ms, before its messages are
 * displayed without them.
 */
const MAX_TITLE_WAIT_MS = 1500

async function loadAndShowMessages(
  conversation: Conversation,
  threadId: number,
  isCurrent: () => boolean,
) {
  const { ports, unsentMessages } = conversation
  // Remember which messages are still being sent. They may reach the service after this request,
  // and are then missing in the response.
  const pendingIds = unsentMessages.getPendingIds()
  const hasPendingSinceReload = unsentMessages.hasPendingSinceReload(threadId)
  const response = await sendRequest('/api/chat/history', {
    query: { thread_id: threadId },
    cache: 'no-store',
    timeoutMs: 30_000,
  })
  if (!isCurrent()) return
  const responseThreadId = toObjectOrEmpty(response['thread'])['id']
  if (responseThreadId !== undefined && parseNumericId(responseThreadId) !== threadId)
    throw new Error('History response belongs to a different conversation')

  const storedMessages = readHistoryMessages(response['messages'])
  unsentMessages.remove(storedMessages.map(({ client_request_id }) => client_request_id))
  if (Array.isArray(response['followup_runs']))
    ports.followups.hydrate(threadId, response['followup_runs'])
  ports.background.restore(threadId, storedMessages)

  const [files] = await Promise.all([
    fetchFileMetadataBatch(getMessageFileIds(storedMessages)),
    Promise.race([showThreadTitleAndProject(conversation, threadId), pause(MAX_TITLE_WAIT_MS)]),
  ])
  if (!isCurrent()) return
  const feedback = toObjectOrEmpty(response['feedback'])
  const messages = storedMessages.map((message, index) =>
    toChatMessage(message, index, { threadId, files, feedback }),
  )
  showStoredMessages(conversation, threadId, messages, getFollowupRunStatuses(response), pendingIds)
  if (hasPendingSinceReload) void refreshUnsentMessagesLater(conversation, threadId)
}

/** Displays the stored messages together with those that exist only on this device. */
function showStoredMessages(
  conversation: Conversation,
  threadId: number,
  messages: ChatMessage[],
  runStatuses: ReturnType<typeof getFollowupRunStatuses>,
  pendingIds: ReadonlySet<string>,
): void {
  const title =
    messages.length > 0
      ? (getCustomThreadTitle(findOpenThread(conversation)) ?? getTitleFromFirstQuestion(messages))
      : null
  // Treat running requests as delivered, even if the history doesn't contain their question. The
  // service may store a question only together with its answer.
  const runningIds = new Set(
    [...runStatuses.keys()].filter((id) => runStatuses.get(id) === 'running'),
  )
  conversation.returnToComposer(threadId, new Set([...pendingIds, ...runningIds]))
  const shownMessages = removeOutdatedErrors(conversation.getState().messages, runStatuses)
  const mergedMessages = mergeUnstoredMessages(
    keepIdsOfShownMessages(messages, shownMessages),
    shownMessages,
  )
  const allMessages = insertUnsentMessages(
    mergedMessages,
    conversation.unsentMessages.getMessagesInThread(threadId),
    pendingIds,
    runningIds,
  )
  conversation.setState({
    messages: replaceSystemMessagesWithTitle(allMessages, title),
    filing: {},
  })
}

/**
 * Waits until it's certain whether messages that were sent before a reload have arrived, and then
 * displays their status.
 */
async function refreshUnsentMessagesLater(
  conversation: Conversation,
  threadId: number,
): Promise<void> {
  const isCurrent = conversation.createVisitCheck()
  await pause(MAX_DELIVERY_MS)
  if (isCurrent()) await refreshUnsentMessages(conversation, threadId)
}
