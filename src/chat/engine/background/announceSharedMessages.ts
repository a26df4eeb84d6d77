import { emitAppEvent } from '../../../lib/events.ts'
import type { Conversation } from '../conversation.ts'
import { isShared } from '../threads/threads.ts'
import { findOpenThread, getVisitKey } from '../findOpenThread.ts'
import { runForCurrentValue } from '../../../lib/runForCurrentValue.ts'

/**
 * Emits an app event when the number of messages in a shared conversation changes, so that project
 * panels are updated.
 */
export function announceSharedMessages(conversation: Conversation): () => void {
  const { getState, threads } = conversation
  const getMessageCountKey = () => {
    const { project, messages, isSending } = getState()
    const visit = getVisitKey(conversation)
    const shouldAnnounce =
      visit && !isSending && (project || isShared(findOpenThread(conversation)))
    return shouldAnnounce ? `${visit}:${messages.length}` : null
  }
  return runForCurrentValue([conversation, threads], getMessageCountKey, () => {
    const event = { type: 'resource_changed', domain: 'projects' }
    emitAppEvent('quorvin:resource-changed', { targets: ['projects'], event })
    return () => {}
  })
}
