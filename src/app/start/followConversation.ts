import { setObservationThread } from '../../kit/context/index.ts'
import type { Step } from './steps.ts'

/** What panels show is kept for the conversation that is open beside them. */
export const followConversation: Step = ({ chat }) => {
  const follow = () => setObservationThread(chat.getState().threadId)
  follow()
  return chat.subscribe(follow)
}
