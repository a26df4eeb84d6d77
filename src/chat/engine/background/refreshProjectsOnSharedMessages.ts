/*
 * Derives a version text from the open visit and its message count, and gives it to
 * `restartOnValueChange` with a callback that emits the event for projects. The callback holds no
 * resources, so its cleanup does nothing.
 */
import { emitAppEvent } from '../../../lib/events.ts'
import type { Conversation } from '../conversation.ts'
import { isSharedThread } from '../threads/threads.ts'
import { findOpenThread, getLoadedThreadVisitKey } from '../findOpenThread.ts'
import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'

/**
 * Emits an app event when the number of messages in a shared conversation changes, so that project
 * panels are updated.
 */
export function refreshProjectsOnSharedMessages(conversation: Conversation): () => void {
  const { getState, threads } = conversation
  const getSharedMessagesVersion = () => {
    const { project, messages, isSending } = getState()
    const visit = getLoadedThreadVisitKey(conversation)
    // While a message is being sent the version is null, so intermediate message counts never
    // become part of it.
    const shouldAnnounce =
      visit && !isSending && (project || isSharedThread(findOpenThread(conversation)))
    // A visit key of `a` with 3 messages gives `a:3`.
    return shouldAnnounce ? `${visit}:${messages.length}` : null
  }
  return restartOnValueChange([conversation, threads], getSharedMessagesVersion, () => {
    const event = { type: 'resource_changed', domain: 'projects' }
    emitAppEvent('quorvin:resource-changed', { targets: ['projects'], event })
    return () => {}
  })
}
