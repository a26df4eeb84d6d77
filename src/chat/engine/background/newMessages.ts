import { alertAfterTyping } from '../../../kit/page/browserDialogs.ts'
import { RequestError } from '../../../lib/http.ts'
import { getSession } from '../../../lib/session.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import { isRecentQuestionUnanswered, MAX_WORK_MS } from '../answer/isRecentQuestionUnanswered.ts'
import type { Conversation } from '../conversation.ts'
import { handleUnavailableConversation } from '../history/handleUnavailableConversation.ts'
import { reloadHistory } from '../history/history.ts'
import { toArrayOrEmpty } from '../../../lib/read.ts'
import { sendRequest } from '../service.ts'
import type { UpdateCheck } from './pollForUpdates.ts'
import { findOpenThread } from '../findOpenThread.ts'
import type { ChatMessage } from '../records.ts'

/**
 * If the last check for new messages was longer ago than this, in milliseconds, the user was away,
 * because checks pause while the page is hidden.
 */
const AWAY_MS = 10_000

const SHARING_ENDED =
  'Your access to that shared conversation has ended. It was closed without sending or changing anything.'

/**
 * Creates a check for messages that the open conversation doesn't display yet: from other people,
 * from the user's other devices, and answers that arrive after this page has stopped waiting for
 * them.
 */
export function createNewMessageLoader(
  conversation: Conversation,
  startNewConversation: () => void,
) {
  const { getState, threads } = conversation
  let lastCheckAt = Date.now()
  /** This page's last turn (a message and its answer) at the time of the last load. */
  let turnAtLastLoad = conversation.currentTurn
  /**
   * Set when the user returns to the page, because they may have written on another device. Null
   * again after new messages have been loaded, or if there are none.
   */
  let userReturn: { lastTurn: Conversation['currentTurn'] } | null = null

  const handleUserReturn = () => {
    userReturn ??= { lastTurn: conversation.currentTurn }
  }
  const handleMessagesLoaded = (turn: Conversation['currentTurn']) => {
    turnAtLastLoad = turn
    userReturn = null
  }

  const loadNewMessages: UpdateCheck = async ({ threadId, signal, isFirst }) => {
    if (Date.now() - lastCheckAt > AWAY_MS) handleUserReturn()
    lastCheckAt = Date.now()
    if (getState().isSending) return
    const { currentTurn: turn } = conversation
    // The messages were loaded when the conversation was opened.
    if (isFirst) return handleMessagesLoaded(turn)

    const shownMessages = getState().messages
    const newestStoredId = Math.max(0, ...shownMessages.map(({ storedId }) => storedId ?? 0))
    const hasRealtimeMessages = shownMessages.some(({ isFromRealtime }) => isFromRealtime)
    const canOthersHaveWritten =
      newestStoredId > 0 && (hasRealtimeMessages || canOthersWriteInThread(conversation))
    const canUserHaveWrittenElsewhere = newestStoredId > 0 && userReturn !== null
    const isMessageExpected =
      canOthersHaveWritten || canUserHaveWrittenElsewhere || canAnswerStillArrive(conversation)
    if (!isMessageExpected) return

    try {
      const { messages: newMessages } = await sendRequest('/api/chat/history', {
        query: { thread_id: threadId, media_generation_poll: 1, after_id: newestStoredId },
        timeoutMs: 10_000,
        signal,
      })
      if (signal.aborted || getState().isSending) return
      // The response only contains messages after the newest displayed one. If this page has sent a
      // message, earlier ones may be missing: after its message 8, the response doesn't include
      // message 7 from a colleague.
      const hasSentSinceLoad = turn !== turnAtLastLoad
      const hasSentSinceReturn = userReturn !== null && turn !== userReturn.lastTurn
      const mayMissEarlierMessages =
        (canOthersHaveWritten && hasSentSinceLoad) || hasSentSinceReturn
      const shouldReload =
        toArrayOrEmpty(newMessages).length > 0 ||
        // Messages from the realtime channel only contain text. Reload them to get their images.
        hasRealtimeMessages ||
        mayMissEarlierMessages
      if (!shouldReload) {
        userReturn = null
        return
      }
      // Sending a message cancels the reload. It's then repeated with the next check.
      const isReloaded = await reloadHistory(conversation, threadId)
      if (isReloaded) handleMessagesLoaded(turn)
      await threads.load()
    } catch (error) {
      if (!signal.aborted) handleLostAccess(error)
    }
  }

  /** Tells the user if the conversation no longer exists or isn't shared anymore. */
  function handleLostAccess(error: unknown) {
    if (!(error instanceof RequestError) || ![403, 404].includes(error.status)) return
    handleUnavailableConversation(conversation)
    if (error.status === 404) return
    startNewConversation()
    alertAfterTyping(SHARING_ENDED)
  }

  return { check: loadNewMessages, handleUserReturn }
}

/**
 * Whether other people may write in the open conversation, so that it has to be checked for new
 * messages. This includes projects: their members also get messages in realtime, but that
 * connection may be down.
 */
function canOthersWriteInThread(conversation: Conversation): boolean {
  const thread = findOpenThread(conversation)
  if (!thread?.project_id)
    return thread?.share_kind === 'direct' || thread?.has_collaborators === true
  const { members = [] } = conversation.getState().project ?? {}
  const hasOthers = members.some(({ id }) => id !== getSession().user?.id)
  return hasOthers || thread.is_owner === false
}

/**
 * Whether the service may still add an answer that this page no longer waits for, for example
 * because it was reloaded.
 */
function canAnswerStillArrive({ getState }: Conversation): boolean {
  const { messages } = getState()
  // Check all messages, because the last one may have been rejected.
  return messages.some(
    (message) =>
      canFailedAnswerStillArrive(message) || isRecentQuestionUnanswered(message, messages),
  )
}

function canFailedAnswerStillArrive({
  hasFailed,
  willNeverBeAnswered: isLost,
  storedId,
  created_at,
}: ChatMessage): boolean {
  if (!hasFailed || isLost || storedId) return false
  const askedAt = parseTimeFromService(created_at)?.getTime() ?? 0
  return Date.now() - askedAt < MAX_WORK_MS
}
