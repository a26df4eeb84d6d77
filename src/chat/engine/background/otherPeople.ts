/*
 * Builds a key from the open visit and its message count, and hands it to `whileSame` with a
 * callback that announces a change to projects. The key is null without a visit, while sending, or
 * when the conversation is neither in a project nor shared.
 */
import { announce } from '../../../lib/events.ts'
import type { Conversation } from '../conversation.ts'
import { isShared } from '../threads/threads.ts'
import { findOpenThread, openVisit } from '../findOpenThread.ts'
import { whileSame } from '../../../lib/whileSame.ts'

/** Announces new messages in shared conversations, so that project panels are updated. */
export function announceSharedMessages(conversation: Conversation): () => void {
  const { getState, threads } = conversation
  const pick = () => {
    const { project, messages, isSending } = getState()
    const visit = openVisit(conversation)
    const isTold = visit && !isSending && (project || isShared(findOpenThread(conversation)))
    // The visit is part of the key, so two visits with 12 messages each still differ.
    return isTold ? `${visit}:${messages.length}` : null
  }
  return whileSame([conversation, threads], pick, () => {
    const event = { type: 'resource_changed', domain: 'projects' }
    announce('quorvin:resource-changed', { targets: ['projects'], event })
    return () => {}
  })
}
