import { setObservationThread } from '../../kit/context/index.ts'
import type { Step } from './steps.ts'

/** Closes what belongs to a conversation when the user goes to another one. */
export const followConversation: Step = ({ chat, dialogs }) => {
  let known = chat.getState().visit
  const follow = () => {
    const { threadId, visit, view } = chat.getState()
    setObservationThread(threadId)
    if (visit !== known || view !== 'chat') dialogs.close('second_opinion')
    known = visit
  }
  follow()
  return chat.subscribe(follow)
}
