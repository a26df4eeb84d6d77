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
  // Only used because it reloads the list if an action fails, for example because the business was
  // deleted. The store contains what is running and the errors.
  const reloadingRunner = useActionRunner()
  const announce = useToast('screen-reader')

  /** Null removes the message. */
  const setMessage = (messageKey: BusinessMessageKey, text: string | null, isError = false) => {
    const { [messageKey]: _, ...otherMessages } = store.getState().messages
    const newMessages = text ? { ...otherMessages, [messageKey]: { text, isError } } : otherMessages
    store.setState({ messages: newMessages })
  }

  const runWithOwnMessages = async (name: BusinessActionName, work: () => Promise<void>) => {
    if (store.getState().runningAction) return false
    return reloadingRunner.run('work', async () => {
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
    /**
     * Also announces the message to screen readers, because the focus stays on the button. Errors
     * don't need this, because screen readers always announce them.
     */
    announceMessage(messageKey: BusinessMessageKey, text: string) {
      setMessage(messageKey, text)
      announce(text)
    },
    /**
     * Runs an action, shows the error if it fails, and returns whether it succeeded. Does nothing
     * while another action is running.
     */
    run: ({ name, messageKey, subject }: ActionOptions, work: () => Promise<void>) =>
      runWithOwnMessages(name, async () => {
        setMessage(messageKey, null)
        try {
          await work()
        } catch (failure) {
          const reason = getErrorMessage(failure)
          setMessage(messageKey, subject ? `${subject}: ${reason}` : reason, true)
          throw failure
        }
      }),
    /** Like `run`, for actions that show all their messages themselves, including errors. */
    runWithOwnMessages,
  }
}
