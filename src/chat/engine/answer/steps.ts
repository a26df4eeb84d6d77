import { readActivity } from './activity.ts'
import type { Conversation } from '../conversation.ts'
import type { Fields } from '../../../lib/read.ts'
import type { Turn } from '../sending/turn.ts'

/** The step that starts the answer of a conversation in which people take part. */
export const isParticipation = ({ step_id }: Fields) => step_id === 'team-participation-answer'

/** The answer of a shared conversation first waits for the people in it. */
export const awaitsPeople = ({ getState }: Conversation, { answerId }: Turn): boolean =>
  getState().messages.some(({ id, awaitingParticipation: waits }) => waits && id === answerId)

/** It waits no longer, so its bubble may show while it is blank. */
export function showAnswer(conversation: Conversation, turn: Turn): void {
  if (awaitsPeople(conversation, turn))
    conversation.changeMessage(turn.answerId, () => ({ awaitingParticipation: false }))
}

/** Adds a step of the work to the answer, once: it may come with the answer and by the progress. */
export function showStep(conversation: Conversation, turn: Turn, event: Fields, limit: number) {
  const step = readActivity(event)
  if (!step || turn.shownSteps.has(step.sequence)) return
  if (step.sequence !== undefined) turn.shownSteps.add(step.sequence)
  const entry = turn.rewordStep(step)
  conversation.ports.voice.progress(entry)
  conversation.setState({ activity: entry })
  turn.answer.addActivity(entry, limit)
}
