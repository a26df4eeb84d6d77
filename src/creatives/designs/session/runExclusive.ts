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
 * An action of the design editor. It returns whether it has done what the user wanted. `hasUserLeft`
 * returns whether the user has closed the design or the panel since the action started.
 */
type ExclusiveAction = (hasUserLeft: () => boolean) => Promise<boolean>

/**
 * Runs an action, and blocks all other actions of the Creatives panel until it has ended. Returns
 * the result of the action. If it throws, shows the error and returns false. Also returns false if
 * the action can't start because another one is running.
 */
export async function runExclusive(
  studio: StudioCore,
  action: ExclusiveAction,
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
    result = await action(hasUserLeft)
  } catch (failure) {
    // Both values decide how the error is shown. Read them before unlocking, which starts a waiting
    // save and lets the user open another design.
    const hadUserLeft = hasUserLeft()
    const errorToastOptions = studio.getSaveQueue('Designs').getErrorToastOptions()
    unlockDesignAndPanel()
    // Reloading can take some seconds, so unlock first.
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
