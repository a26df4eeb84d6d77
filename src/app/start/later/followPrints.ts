import { pollPrintUpdates } from '../../../creatives/index.ts'
import { whileSame } from '../../../lib/whileSame.ts'
import { deliverMessage } from '../../panels/deliverMessage.ts'
import type { Step } from '../steps.ts'

/** Adds updates about 3D models to the open conversation, once its history has loaded. */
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
