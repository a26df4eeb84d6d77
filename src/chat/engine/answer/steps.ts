import { readActivityEntry } from './activity.ts'
import type { Conversation } from '../conversation.ts'
import type { Fields } from '../../../lib/read.ts'
import type { Turn } from '../sending/turn.ts'

/**
 * Whether the event reports that the assistant is going to answer. In a shared conversation, people
 * may answer instead.
 */
export const hasAssistantDecidedToAnswer = ({ step_id }: Fields) =>
  step_id === 'team-participation-answer'

/**
 * Whether the answer is still hidden, because people in a shared conversation may answer instead.
 */
export const isWaitingForHumanAnswer = ({ getState }: Conversation, { answerId }: Turn): boolean =>
  getState().messages.some(({ id, awaitingParticipation: waits }) => waits && id === answerId)

/**
 * Shows the message bubble of the answer. In a shared conversation, it is hidden as long as people
 * may answer instead.
 */
export function revealAnswerBubble(conversation: Conversation, turn: Turn): void {
  if (isWaitingForHumanAnswer(conversation, turn))
    conversation.changeMessage(turn.answerId, () => ({ awaitingParticipation: false }))
}

/**
 * Adds a progress step to the answer, unless it was already added: the same step may arrive both by
 * stream and by polling.
 */
export function showProgressStep(
  conversation: Conversation,
  turn: Turn,
  event: Fields,
  limit: number,
) {
  const step = readActivityEntry(event)
  if (!step || turn.shownSteps.has(step.sequence)) return
  if (step.sequence !== undefined) turn.shownSteps.add(step.sequence)
  const entry = turn.rewordStep(step)
  conversation.ports.voice.progress(entry)
  conversation.setState({ activity: entry })
  turn.answer.addActivity(entry, limit)
}
