import { alertUser } from '../../../kit/ui/layers/ask.ts'
import { announce } from '../../../lib/events.ts'
import { RequestError } from '../../../lib/http.ts'
import type { Conversation } from '../conversation.ts'
import { reloadHistory } from '../history.ts'
import { listOf } from '../read.ts'
import { service } from '../service.ts'
import { isShared } from '../threads.ts'
import type { Look } from './lookAround.ts'
import { openThread, openVisit } from './openThread.ts'
import { whileSame } from './whileSame.ts'

/** Looks for what others write into a conversation that is shared with them one by one. */
export function lookForOthers(conversation: Conversation, startNew: () => void): Look {
  const { getState, threads } = conversation

  return async ({ threadId, signal, isFirst }) => {
    const thread = openThread(conversation)
    const isWatched =
      !thread?.project_id && (thread?.share_kind === 'direct' || thread?.has_collaborators)
    const newest = Math.max(0, ...getState().messages.map(({ storedId }) => storedId ?? 0))
    if (isFirst || !isWatched || newest === 0 || getState().isSending) return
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
      if (signal.aborted || !(error instanceof RequestError && error.status === 403)) return
      void threads.load()
      startNew()
      alertUser(SHARING_ENDED)
    }
  }
}

const SHARING_ENDED =
  'Your access to that shared conversation has ended. It was closed without sending or changing anything.'

/** Panels of projects show how much is said in them. */
export function announceSharedMessages(conversation: Conversation): () => void {
  const { getState, threads } = conversation
  const pick = () => {
    const { project, messages, isSending } = getState()
    const visit = openVisit(conversation)
    const isTold = visit && !isSending && (project || isShared(openThread(conversation)))
    return isTold ? `${visit}:${messages.length}` : null
  }
  return whileSame([conversation, threads], pick, () => {
    const event = { type: 'resource_changed', domain: 'projects' }
    announce('quorvin:resource-changed', { targets: ['projects'], event })
    return () => {}
  })
}
