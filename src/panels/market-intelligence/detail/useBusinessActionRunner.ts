import { useActionRunner, useStore } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { useMarketPanel } from '../useMarket.ts'

export type BusinessActionRunner = ReturnType<typeof useBusinessActionRunner>

/**
 * Runs the actions of a business, one at a time, and holds the message about the result of each.
 * Messages have a key, because each is displayed next to its button.
 */
export function useBusinessActionRunner(businessId: number) {
  const action = useActionRunner()
  // This store is kept while the business is closed, so a running action and its message are still
  // displayed when the user opens the business again.
  const store = useMarketPanel().getBusinessActionStore(businessId)
  const { doing, messages } = useStore(store)
  const announce = useToast('screen-reader')

  const setMessage = (messageKey: string, text: string | null, isError = false) =>
    store.setState(({ messages: { [messageKey]: _, ...others } }) => ({
      messages: text ? { ...others, [messageKey]: { text, isError } } : others,
    }))

  /**
   * Returns whether the action succeeded. Does nothing while another action is running. `work` has
   * to show its own errors.
   */
  const run = async (name: string, work: () => Promise<void>) => {
    // The action may have been started before the business was closed and opened again. `action`
    // doesn't know about it then.
    if (store.getState().doing) return false
    return action.run('work', async () => {
      store.setState({ doing: name })
      try {
        await work()
      } finally {
        store.setState({ doing: null })
      }
    })
  }

  return {
    /** Name of the running action. */
    doing,
    busy: doing !== null,
    messages,
    setMessage,
    /** Also announces the message to screen readers, because the focus stays on the button. */
    announceMessage(messageKey: string, text: string) {
      setMessage(messageKey, text)
      announce(text)
    },
    run,
    /** Like `run`, but also shows the error if the action fails. */
    runWithMessage: (
      { name, messageKey }: { name: string; messageKey: string },
      work: () => Promise<void>,
    ) =>
      run(name, async () => {
        setMessage(messageKey, null)
        try {
          await work()
        } catch (failure) {
          setMessage(messageKey, getErrorMessage(failure), true)
          throw failure
        }
      }),
  }
}
