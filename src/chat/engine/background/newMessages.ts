import { alertAfterTyping } from '../../../kit/page/browserDialogs.ts'
import { RequestError } from '../../../lib/http.ts'
import { toArrayOrEmpty } from '../../../lib/read.ts'
import type { Conversation } from '../conversation.ts'
import { handleUnavailableConversation } from '../history/handleUnavailableConversation.ts'
import { reloadHistory } from '../history/history.ts'
import type { Turn } from '../sending/turn.ts'
import { sendRequest } from '../service.ts'
import { canAnswerStillArrive, canOthersWriteInThread } from './expectedMessages.ts'
import type { UpdateCheck } from './pollForUpdates.ts'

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
 *
 * The check requests the messages after the newest displayed one. If this page has sent a message,
 * earlier ones may be missing, so it then reloads all of them:
 *
 * 1. The conversation displays messages 5 and 6.
 * 2. A colleague writes message 7, and then this page sends message 8.
 * 3. The conversation displays 5, 6 and 8. The service returns nothing after 8.
 */
export function createNewMessageLoader(
  conversation: Conversation,
  startNewConversation: () => void,
) {
  const { getState, threads } = conversation
  let lastCheckAt = Date.now()
  /** The last turn (a message of this page and its answer) when all messages were last loaded. */
  let turnAtLastLoad = conversation.currentTurn
  /**
   * Set when the user returns to the page, because they may have written on another device. Null
   * once the conversation contains these messages.
   */
  let userReturn: { lastTurn: Turn | null } | null = null

  const handleUserReturn = () => {
    userReturn ??= { lastTurn: conversation.currentTurn }
  }
  const handleMessagesLoaded = (lastTurn: Turn | null) => {
    turnAtLastLoad = lastTurn
    userReturn = null
  }

  const loadNewMessages: UpdateCheck = async ({ threadId, signal, isFirst }) => {
    if (Date.now() - lastCheckAt > AWAY_MS) handleUserReturn()
    lastCheckAt = Date.now()
    if (getState().isSending) return
    const { currentTurn } = conversation
    // The messages were loaded when the conversation was opened.
    if (isFirst) return handleMessagesLoaded(currentTurn)

    const { messages } = getState()
    const newestStoredId = Math.max(0, ...messages.map(({ storedId }) => storedId ?? 0))
    const isStored = newestStoredId > 0
    const hasRealtimeMessages = messages.some(({ isFromRealtime }) => isFromRealtime)
    const canOthersHaveWritten =
      isStored && (hasRealtimeMessages || canOthersWriteInThread(conversation))
    const canUserHaveWrittenElsewhere = isStored && userReturn !== null
    const isMessageExpected =
      canOthersHaveWritten || canUserHaveWrittenElsewhere || canAnswerStillArrive(conversation)
    if (!isMessageExpected) return

    try {
      const response = await sendRequest('/api/chat/history', {
        query: { thread_id: threadId, media_generation_poll: 1, after_id: newestStoredId },
        timeoutMs: 10_000,
        signal,
      })
      if (signal.aborted || getState().isSending) return
      const hasSentSinceLoad = currentTurn !== turnAtLastLoad
      const hasSentSinceReturn = userReturn !== null && currentTurn !== userReturn.lastTurn
      const mayMissEarlierMessages =
        (canOthersHaveWritten && hasSentSinceLoad) || hasSentSinceReturn
      const shouldReload =
        toArrayOrEmpty(response['messages']).length > 0 ||
        // Messages from the realtime channel only contain text. Reload them to get their images.
        hasRealtimeMessages ||
        mayMissEarlierMessages
      if (!shouldReload) {
        userReturn = null
        return
      }
      // Sending a message cancels the reload. It's then repeated with the next check.
      const isReloaded = await reloadHistory(conversation, threadId)
      if (isReloaded) handleMessagesLoaded(currentTurn)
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
