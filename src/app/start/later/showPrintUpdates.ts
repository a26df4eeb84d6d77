import { pollPrintUpdates } from '../../../creatives/index.ts'
import { runForCurrentValue } from '../../../lib/runForCurrentValue.ts'
import { showCreativeMessage } from '../../panels/showCreativeMessage.ts'
import type { Step } from '../steps.ts'

/** Adds updates about 3D models to the open conversation, once its history has loaded. */
export const showPrintUpdates: Step = (app) => {
  const { account, chat } = app
  const getOpenThread = () => {
    const { threadId, historyLoading } = chat.getState()
    const { creativesScope } = account.getState()
    return creativesScope && threadId && !historyLoading ? threadId : null
  }
  return runForCurrentValue([account, chat], getOpenThread, (threadId) =>
    pollPrintUpdates(threadId, (event) => showCreativeMessage(app, event)),
  )
}
