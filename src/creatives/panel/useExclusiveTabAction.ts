import { useActionRunner } from '../../kit/data/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { TabKey } from './tabs.ts'
import { useStudio } from './useStudio.ts'

/**
 * Returns a function that runs an action in a tab of the Creatives panel. No other action can start
 * in this tab until it ends. Errors are shown as a toast. The function resolves to whether the
 * action worked.
 */
export function useExclusiveTabAction(tab: TabKey): (run: () => unknown) => Promise<boolean> {
  const { core: studio } = useStudio()
  const action = useActionRunner()
  return async (run) => {
    if (studio.isBusy(tab)) return false
    studio.setTabStatus(tab, { busy: true })
    let reason = ''
    try {
      // If someone else has deleted or changed the record, `action.run` reloads the displayed lists.
      // It doesn't throw if the action fails, so keep the error message for the toast.
      const hasWorked = await action.run('work', async () => {
        try {
          await run()
        } catch (failure) {
          reason = getErrorMessage(failure)
          throw failure
        }
      })
      if (reason) studio.toast(reason, 'error', ...studio.getSaveQueue(tab).getErrorToastOptions())
      return hasWorked
    } finally {
      studio.setTabStatus(tab, { busy: false })
    }
  }
}
