import { setObservationThread } from '../../kit/context/index.ts'
import type { Step } from './steps.ts'

/** Closes the Second Opinion dialog when the user leaves the conversation that it belongs to. */
export const closeOnConversationChange: Step = ({ chat, dialogs }) => {
  let lastVisit = chat.getState().visitCount
  const handleChatStateChange = () => {
    const { threadId, visitCount, view } = chat.getState()
    setObservationThread(threadId)
    if (visitCount !== lastVisit || view !== 'chat') dialogs.close('second_opinion')
    lastVisit = visitCount
  }
  handleChatStateChange()
  return chat.subscribe(handleChatStateChange)
}
