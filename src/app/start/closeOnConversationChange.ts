import { setObservationThread } from '../../kit/context/index.ts'
import type { Step } from './steps.ts'

/** Closes the Second Opinion dialog when the user leaves the conversation that it belongs to. */
export const closeOnConversationChange: Step = ({ chat, dialogs }) => {
  let lastVisit = chat.getState().visit
  const handleChatStateChange = () => {
    const { threadId, visit, view } = chat.getState()
    setObservationThread(threadId)
    if (visit !== lastVisit || view !== 'chat') dialogs.close('second_opinion')
    lastVisit = visit
  }
  handleChatStateChange()
  return chat.subscribe(handleChatStateChange)
}
