import { readActivity } from './activity.ts'
import type { Conversation } from './conversation.ts'
import type { Fields } from './read.ts'
import type { Turn } from './turn.ts'

/** The step that starts the answer of a conversation in which people take part. */
export const isParticipation = ({ step_id }: Fields) => step_id === 'team-participation-answer'

/** The answer no longer waits for people, so its bubble may show while it is blank. */
export function showAnswer(conversation: Conversation, turn: Turn): void {
  if (!turn.awaitsPeople) return
  turn.awaitsPeople = false
  conversation.change(turn.answerId, () => ({ awaitingParticipation: false }))
}

/** Adds a step of the work to the answer. */
export function showStep(conversation: Conversation, turn: Turn, event: Fields, limit: number) {
  const step = readActivity(event)
  if (!step) return
  if (step.sequence !== undefined) turn.shownSteps.add(step.sequence)
  const entry = turn.rewordStep(step)
  conversation.ports.voice.progress(entry)
  conversation.setState({ activity: entry })
  turn.answer.addActivity(entry, limit)
}
