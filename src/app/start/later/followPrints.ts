import { pollPrintUpdates } from '../../../creatives/index.ts'
import { whileSame } from '../../../lib/whileSame.ts'
import { deliverMessage } from '../../panels/deliverMessage.ts'
import type { Step } from '../steps.ts'

/** What is said about 3D models comes into the open conversation, once its other messages are there. */
export const followPrints: Step = (app) => {
  const { account, chat } = app
  const pick = () => {
    const { threadId, historyLoading } = chat.getState()
    const { creativesScope } = account.getState()
    return creativesScope && threadId && !historyLoading ? threadId : null
  }
  return whileSame([account, chat], pick, (threadId) =>
    pollPrintUpdates(threadId, (event) => deliverMessage(app, event)),
  )
}
