import { countBackNavigationLevels, goBackOneLevel } from '../../kit/ui/index.ts'
import { isNativeApp } from '../../lib/session.ts'
import type { Step } from './steps.ts'

const STEP_KEY = 'qv-step'

/**
 * Makes the browser's Back button close one dialog, menu or panel at a time. Each of them needs its
 * own history entry, and browsers skip entries that were added without a user gesture. So each
 * click adds a spare entry for what it may open.
 */
export const handleBrowserBack: Step = () => {
  if (isNativeApp()) return undefined
  const controller = new AbortController()
  const { signal } = controller
  /**
   * Index of the current history entry. Continues after a reload, because earlier entries still
   * exist.
   */
  let currentStep = getHistoryStep(history.state) ?? 0
  history.replaceState(getHistoryStateWithStep(currentStep), '')

  function handleClick({ isTrusted, detail }: UIEvent) {
    // Safari loses some clicks, which the app then dispatches itself. `isTrusted` is false for
    // them, but `detail` isn't 0, so count them, too.
    const isUserClick = isTrusted || detail > 0
    if (isUserClick && currentStep <= countBackNavigationLevels())
      history.pushState(getHistoryStateWithStep(++currentStep), '')
  }

  function handlePopState({ state }: PopStateEvent) {
    const from = currentStep
    const step = getHistoryStep(state)
    currentStep = step ?? from + 1
    // If a link to an anchor on this page has created the history entry, the entry has no step
    // number yet, so add one.
    if (step === undefined) history.replaceState(getHistoryStateWithStep(currentStep), '')
    if (currentStep >= from) return
    if ((currentStep > 0 && currentStep >= countBackNavigationLevels()) || !goBackOneLevel())
      return history.back()
    // Each open dialog, menu and panel needs its own history entry. Move forward again if too few
    // are left, for example because the user chose to keep unsaved input.
    setTimeout(() => {
      const missing = Math.min(from, countBackNavigationLevels()) - currentStep
      if (missing > 0) history.go(missing)
    })
  }

  window.addEventListener('click', handleClick, { signal, capture: true })
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter') handleClick(event)
  }
  window.addEventListener('keydown', handleKeyDown, { signal, capture: true })
  window.addEventListener('popstate', handlePopState, { signal })
  return () => controller.abort()
}

const getHistoryStateWithStep = (step: number) => ({
  ...(history.state as object | null),
  [STEP_KEY]: step,
})

function getHistoryStep(state: unknown): number | undefined {
  const historyStep = (state as Record<string, unknown> | null)?.[STEP_KEY]
  return typeof historyStep === 'number' ? historyStep : undefined
}
