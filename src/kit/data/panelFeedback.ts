import { use } from 'react'
import { WorkspaceContext } from '../context/panelContexts.ts'
import { createToastStore } from './toasts.ts'

/**
 * An error is shown for at least this long, even if other actions succeed. Otherwise users who
 * quickly delete one record after the other would never see it.
 */
export const MIN_ERROR_MS = 5000

/** Errors and toasts of one panel. When an action succeeds, it removes earlier errors. */
export type PanelFeedback = ReturnType<typeof createPanelFeedback>

export function createPanelFeedback() {
  const shownErrors = new Set<{ clear: () => void; shownAt: number }>()
  function clearErrorsShownUntil(moment: number) {
    for (const { clear, shownAt } of shownErrors) if (shownAt <= moment) clear()
  }
  return {
    /**
     * Registers an error message. `clear` is called to remove it when the view changes, or when
     * another action succeeds that was started after the user had time to read the error.
     */
    trackError(clear: () => void): () => void {
      const error = { clear, shownAt: performance.now() }
      shownErrors.add(error)
      return () => void shownErrors.delete(error)
    },
    /**
     * Call this when an action starts. If the action succeeds, call the returned function: it
     * removes errors that the user had time to read before the action started.
     */
    startAction() {
      const startedAt = performance.now()
      return () => clearErrorsShownUntil(startedAt - MIN_ERROR_MS)
    },
    clearErrors: () => clearErrorsShownUntil(Infinity),
    toasts: createToastStore(),
  }
}

const feedbackByPanel = new WeakMap<object, PanelFeedback>()
const pageFeedback = createPanelFeedback()

/** Returns the errors and toasts of the surrounding panel, or of the page if there is none. */
export function usePanelFeedback(): PanelFeedback {
  const panel = use(WorkspaceContext)
  if (!panel) return pageFeedback
  const feedback = feedbackByPanel.get(panel) ?? createPanelFeedback()
  feedbackByPanel.set(panel, feedback)
  return feedback
}
