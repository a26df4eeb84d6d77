import { listen } from '../../../lib/events.ts'
import type { Conversation } from '../conversation.ts'
import { presentAlerts } from './alerts.ts'
import { deliverEmailReviews } from './emailReviews.ts'
import { lookAround, type Look } from './lookAround.ts'
import { lookForMessages } from './newMessages.ts'
import { announceSharedMessages } from './otherPeople.ts'
import { deliverReminders } from './reminders.ts'
import { followThreadChannel } from './threadChannel.ts'

interface Around {
  looks: readonly Look[]
  startNew: () => void
  refreshFolders: () => Promise<void>
  refreshProject: () => Promise<void>
}

/** Runs all that brings news into the open conversation and its lists. */
export function stayCurrent(conversation: Conversation, around: Around): () => void {
  const stops = [
    conversation.ports.model.stayCurrent(),
    conversation.ports.followups.stayCurrent(),
    lookAround(conversation, [...around.looks, lookForMessages(conversation, around.startNew)]),
    followThreadChannel(conversation),
    announceSharedMessages(conversation),
    presentAlerts(conversation),
    deliverReminders(conversation),
    deliverEmailReviews(conversation),
    listen('quorvin:resource-changed', ({ targets }) => {
      if (!Array.isArray(targets)) return
      if (targets.includes('folders')) void around.refreshFolders()
      if (targets.includes('projects')) void around.refreshProject()
    }),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}
