import { pollChatForPrintUpdates } from '../../../creatives/index.ts'
import { restartOnValueChange } from '../../../lib/restartOnValueChange.ts'
import { showCreativesMessageInChat } from '../../panels/showCreativesMessageInChat.ts'
import type { Step } from '../steps.ts'

/** Adds updates about 3D models to the open conversation, once its history has loaded. */
export const showPrintUpdates: Step = (app) => {
  const { account, chat } = app
  const getPolledThreadId = () => {
    const { threadId, historyLoading } = chat.getState()
    const { creativesScope } = account.getState()
    return creativesScope && threadId && !historyLoading ? threadId : null
  }
  return restartOnValueChange([account, chat], getPolledThreadId, (threadId) =>
    pollChatForPrintUpdates(threadId, (event) => showCreativesMessageInChat(app, event)),
  )
}
