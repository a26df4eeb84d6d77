import { useActionRunner, useStore } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { useMarketPanel } from '../useMarket.ts'
import type { BusinessActionName, BusinessMessageKey } from './businessActionStores.ts'

export type BusinessActionRunner = ReturnType<typeof useBusinessActionRunner>

interface ActionOptions {
  name: BusinessActionName
  /** Where to show the error if the action fails. */
  messageKey: BusinessMessageKey
  /** Name of what the action is about. Precedes the error. */
  subject?: string
}

/** Runs the actions of a business, one at a time, and holds a message about the result of each. */
export function useBusinessActionRunner(businessId: number) {
  // This store is kept while the business is closed, so a running action and its message are still
  // displayed when the user opens the business again.
  const store = useMarketPanel().getBusinessActionStore(businessId)
  const { runningAction, messages } = useStore(store)
  // Only handles failures, for example by reloading the list if the business was deleted. It doesn't
  // know about actions that were started before the business was closed and opened again.
  const failureHandler = useActionRunner()
  const announce = useToast('screen-reader')

  const setMessage = (messageKey: BusinessMessageKey, text: string | null, isError = false) =>
    store.setState(({ messages: { [messageKey]: _, ...others } }) => ({
      messages: text ? { ...others, [messageKey]: { text, isError } } : others,
    }))

  /**
   * Returns whether the action succeeded. Does nothing while another action is running. `work` has
   * to show its own errors.
   */
  const run = async (name: BusinessActionName, work: () => Promise<void>) => {
    if (store.getState().runningAction) return false
    return failureHandler.run('work', async () => {
      store.setState({ runningAction: name })
      try {
        await work()
      } finally {
        store.setState({ runningAction: null })
      }
    })
  }

  return {
    runningAction,
    busy: runningAction !== null,
    messages,
    setMessage,
    /** Also announces the message to screen readers, because the focus stays on the button. */
    announceMessage(messageKey: BusinessMessageKey, text: string) {
      setMessage(messageKey, text)
      announce(text)
    },
    run,
    /** Like `run`, but also shows the error if the action fails. */
    runWithMessage: ({ name, messageKey, subject }: ActionOptions, work: () => Promise<void>) =>
      run(name, async () => {
        setMessage(messageKey, null)
        try {
          await work()
        } catch (failure) {
          const reason = getErrorMessage(failure)
          setMessage(messageKey, subject ? `${subject}: ${reason}` : reason, true)
          throw failure
        }
      }),
  }
}
