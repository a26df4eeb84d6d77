import { alertUser } from '../../../kit/ui/layers/ask.ts'
import { RequestError } from '../../../lib/http.ts'
import { parseServiceTime } from '../../../lib/time.ts'
import { isAnswerMissing, LONGEST_WORK_MS } from '../answer/isAnswerMissing.ts'
import type { Conversation } from '../conversation.ts'
import { reloadHistory, sayGone } from '../history/history.ts'
import { listOf } from '../../../lib/read.ts'
import { service } from '../service.ts'
import type { Look } from './lookAround.ts'
import { openThread } from './openThread.ts'

/** Looks for what others write where they may, and for an answer that this page has lost sight of. */
export function lookForMessages(conversation: Conversation, startNew: () => void): Look {
  const { getState, threads } = conversation
  let lastLook = Date.now()

  return async ({ threadId, signal, isFirst }) => {
    const newest = Math.max(0, ...getState().messages.map(({ storedId }) => storedId ?? 0))
    const isWatched = newest > 0 && isSharedOneByOne(conversation)
    // No look while the page is out of view: the user may have gone on elsewhere.
    const isBack = newest > 0 && Date.now() - lastLook > AWAY_MS
    lastLook = Date.now()
    if (isFirst || getState().isSending) return
    if (!isWatched && !isBack && !isAnswerLate(conversation)) return
    try {
      const { messages } = await service('/api/chat/history', {
        query: { thread_id: threadId, media_generation_poll: 1, after_id: newest },
        timeoutMs: 10_000,
        signal,
      })
      if (signal.aborted || getState().isSending || listOf(messages).length === 0) return
      await reloadHistory(conversation, threadId)
      await threads.load()
    } catch (error) {
      if (signal.aborted || !(error instanceof RequestError)) return
      if (error.status === 404) sayGone(conversation)
      if (error.status !== 403) return
      void threads.load()
      startNew()
      alertUser(SHARING_ENDED)
    }
  }
}

/** Members of a project have a channel of their own. */
function isSharedOneByOne(conversation: Conversation): boolean {
  const thread = openThread(conversation)
  const hasOthers = thread?.share_kind === 'direct' || thread?.has_collaborators === true
  return hasOthers && !thread.project_id
}

/** More than lies between two looks. */
const AWAY_MS = 10_000

/** The page was reloaded or has given up, while the service may still be at work on the answer. */
function isAnswerLate({ getState, turn }: Conversation): boolean {
  const { messages } = getState()
  const last = messages.at(-1)
  if (!last) return false
  const askedAt = parseServiceTime(last.created_at)?.getTime() ?? 0
  const hasGivenUp = turn?.outcome === 'failed' && !last.storedId
  return (hasGivenUp && Date.now() - askedAt < LONGEST_WORK_MS) || isAnswerMissing(last, messages)
}

const SHARING_ENDED =
  'Your access to that shared conversation has ended. It was closed without sending or changing anything.'
