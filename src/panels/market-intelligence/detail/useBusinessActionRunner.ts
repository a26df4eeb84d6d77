import { useActionRunner, useStore } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { useMarket } from '../useMarket.ts'
import type { BusinessActionName, BusinessMessageKey } from './businessActionStores.ts'

export type BusinessActionRunner = ReturnType<typeof useBusinessActionRunner>

interface ActionOptions {
  name: BusinessActionName
  /**
   * Where to show the error if the action fails. Omit it if the action shows all its messages
   * itself, including errors.
   */
  messageKey?: BusinessMessageKey
  /** Name of what the action is about. Precedes the error. */
  subject?: string
}

/** Runs the actions of a business, one at a time, and holds a message about the result of each. */
export function useBusinessActionRunner(businessId: number) {
  // This store is kept while the business is closed, so a running action and its message are still
  // displayed when the user opens the business again.
  const store = useMarket().getBusinessActionStore(businessId)
  const { runningAction, messages } = useStore(store)
  // The panel's action runner reloads the list if an action fails because someone else has deleted or
  // changed the business. Its state isn't used, because it is lost when the business is closed.
  const panelActionRunner = useActionRunner()
  const runAndReloadOutdatedList = (work: () => Promise<void>) =>
    panelActionRunner.run('work', work)
  const announce = useToast('screen-reader')

  /** Replaces the message with this key. Null removes it. */
  const setMessage = (
    messageKey: BusinessMessageKey,
    text: string | null,
    { isError = false } = {},
  ) => {
    const { [messageKey]: _, ...otherMessages } = store.getState().messages
    const newMessages = text ? { ...otherMessages, [messageKey]: { text, isError } } : otherMessages
    store.setState({ messages: newMessages })
  }

  /**
   * Runs an action, shows the error if it fails, and returns whether it succeeded. Does nothing
   * while another action is running.
   */
  const run = async (
    { name, messageKey, subject }: ActionOptions,
    work: () => Promise<void>,
  ): Promise<boolean> => {
    if (store.getState().runningAction) return false
    return runAndReloadOutdatedList(async () => {
      store.setState({ runningAction: name })
      if (messageKey) setMessage(messageKey, null)
      try {
        await work()
      } catch (failure) {
        if (messageKey) {
          const reason = getErrorMessage(failure)
          setMessage(messageKey, subject ? `${subject}: ${reason}` : reason, { isError: true })
        }
        throw failure
      } finally {
        store.setState({ runningAction: null })
      }
    })
  }

  return {
    run,
    runningAction,
    busy: runningAction !== null,
    messages,
    setMessage,
    /**
     * Also announces the message to screen readers, because the focus stays on the button. Errors
     * don't need this, because screen readers always announce them.
     */
    setAndAnnounceMessage(messageKey: BusinessMessageKey, text: string) {
      setMessage(messageKey, text)
      announce(text)
    },
    /**
     * Whether contact details of the business's people are being looked up, or the result of such a
     * lookup is still displayed.
     */
    hasContactLookupStatus:
      runningAction === 'look-up-contacts' || Boolean(messages['contact-lookup-status']),
  }
}
