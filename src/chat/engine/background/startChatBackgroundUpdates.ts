import { onAppEvent } from '../../../lib/events.ts'
import type { Conversation } from '../conversation.ts'
import { startAlertPolling } from './alerts.ts'
import { startEmailReviewPolling } from './emailReviews.ts'
import { pollForUpdates, type UpdateCheck } from './pollForUpdates.ts'
import { createNewMessageLoader } from './newMessages.ts'
import { refreshProjectsOnSharedMessages } from './refreshProjectsOnSharedMessages.ts'
import { startReminderPolling } from './reminders.ts'
import { subscribeToOpenProjectThread } from './threadChannel.ts'

interface EngineActions {
  checks: readonly UpdateCheck[]
  startNew: () => void
  refreshFolders: () => Promise<void>
  refreshProject: () => Promise<void>
}

/**
 * Starts everything that keeps the open conversation and the lists of conversations, folders and
 * projects up to date. Returns a function that stops it.
 */
export function startChatBackgroundUpdates(
  conversation: Conversation,
  engine: EngineActions,
): () => void {
  const messageCheck = createNewMessageLoader(conversation, engine.startNew)
  const cleanups = [
    conversation.ports.model.startAutoRefresh(),
    conversation.ports.followups.startAutoRefresh(),
    pollForUpdates(conversation, [...engine.checks, messageCheck.check]),
    onAppEvent('quorvin:user-returned', messageCheck.handleUserReturn),
    subscribeToOpenProjectThread(conversation),
    refreshProjectsOnSharedMessages(conversation),
    startAlertPolling(conversation),
    startReminderPolling(conversation),
    startEmailReviewPolling(conversation),
    onAppEvent('quorvin:resource-changed', ({ targets }) => {
      if (!Array.isArray(targets)) return
      if (targets.includes('folders')) void engine.refreshFolders()
      if (targets.includes('projects')) void engine.refreshProject()
    }),
  ]
  return () => {
    for (const stop of cleanups) stop()
  }
}
