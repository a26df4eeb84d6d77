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

/** A point in time, identified by the last turn (a message and its answer) of this page. */
interface Moment {
  lastTurn: Turn | null
}

const hasSentMessageBetween = (start: Moment, end: Moment) => start.lastTurn !== end.lastTurn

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
  const getCurrentMoment = (): Moment => ({ lastTurn: conversation.currentTurn })
  let lastCheckAt = Date.now()
  /** When all messages of the conversation were last loaded. */
  let lastLoad = getCurrentMoment()
  /**
   * When the user returned to the page. They may have written on another device before that. Null
   * once the conversation contains these messages.
   */
  let userReturn: Moment | null = null

  const handleUserReturn = () => {
    userReturn ??= getCurrentMoment()
  }
  const handleMessagesLoaded = (moment: Moment) => {
    lastLoad = moment
    userReturn = null
  }

  const loadNewMessages: UpdateCheck = async ({ threadId, signal, isFirst }) => {
    if (Date.now() - lastCheckAt > AWAY_MS) handleUserReturn()
    lastCheckAt = Date.now()
    if (getState().isSending) return
    const checkStart = getCurrentMoment()
    // The messages were loaded when the conversation was opened.
    if (isFirst) return handleMessagesLoaded(checkStart)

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
      // The response only contains messages after the newest displayed one. If this page has sent a
      // message, earlier ones may be missing: after its message 8, the response doesn't include
      // message 7 from a colleague, or from the user's phone.
      const mayMissEarlierMessages =
        (canOthersHaveWritten && hasSentMessageBetween(lastLoad, checkStart)) ||
        (userReturn !== null && hasSentMessageBetween(userReturn, checkStart))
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
      if (isReloaded) handleMessagesLoaded(checkStart)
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
