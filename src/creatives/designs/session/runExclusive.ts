import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'

interface ExclusiveActionOptions {
  /** Makes the open design read-only during the action. */
  locksDesign?: boolean
  /** By default, an error is also shown if the user has left. */
  hidesErrorAfterLeaving?: boolean
}

/**
 * Runs an action, and blocks all other actions of the Creatives panel until it has ended. If the
 * action throws, shows the error. `hasUserLeft` returns whether the user has closed the design or
 * the panel since the action started.
 *
 * Returns the result of the action. If it has no result, returns whether the user is still there.
 * Returns false if the action has failed, or if it didn't start because another one is running.
 */
export async function runExclusive(
  studio: StudioCore,
  action: (hasUserLeft: () => boolean) => Promise<boolean | void>,
  { locksDesign = false, hidesErrorAfterLeaving = false }: ExclusiveActionOptions = {},
): Promise<boolean> {
  const { design, toast } = studio
  if (studio.isBusy()) return false
  design.endGesture()
  const { document } = design.getState()
  const isLatestRequest = design.latestRequest.start()
  const hasUserLeft = () => !isLatestRequest()
  const unlockDesignAndPanel = () => {
    design.setLocked(false)
    studio.setTabStatus('Designs', { busy: false })
  }

  studio.setTabStatus('Designs', { busy: true })
  design.setLocked(locksDesign)
  let result: boolean
  try {
    result = (await action(hasUserLeft)) ?? !hasUserLeft()
  } catch (failure) {
    // Unlocking starts a waiting save, and lets the user open another design. Get these two values
    // before that.
    const hadUserLeft = hasUserLeft()
    const errorToastOptions = studio.getErrorToastOptions('Designs')
    unlockDesignAndPanel()
    // This can take some seconds.
    await reloadAfterNotFoundOrConflict(failure)
    const reason = getErrorMessage(failure)
    if (!hadUserLeft) toast(reason, 'error', ...errorToastOptions)
    else if (!hidesErrorAfterLeaving)
      toast(document ? `“${document.title}”: ${reason}` : reason, 'error')
    return false
  }
  unlockDesignAndPanel()
  return result
}
