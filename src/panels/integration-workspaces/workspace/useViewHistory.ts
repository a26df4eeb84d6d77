import { useState } from 'react'
import type { KnownView } from './views.ts'

/** The history of the workspace's back button. `setOpenViewId` loads and displays another view. */
export function useViewHistory(setOpenViewId: (viewId: string) => void) {
  const [previousViews, setPreviousViews] = useState<readonly KnownView[]>([])
  const [lastOpenedView, setLastOpenedView] = useState<KnownView | null>(null)

  function displayView(newView: KnownView) {
    setLastOpenedView(newView)
    setOpenViewId(newView.id)
  }

  const previousView = previousViews.at(-1)
  return {
    /** Returns what was known about this view when `openView` or `goBack` opened it, or null. */
    getKnownView: (viewId: string) => (lastOpenedView?.id === viewId ? lastOpenedView : null),
    /** Displays a view, and adds the current one to the history. */
    openView(newView: KnownView, currentView: KnownView) {
      setPreviousViews([...previousViews, currentView])
      displayView(newView)
    },
    /** Undefined if there is no previous view. */
    goBack:
      previousView &&
      (() => {
        setPreviousViews(previousViews.slice(0, -1))
        displayView(previousView)
      }),
    clear: () => setPreviousViews([]),
  }
}
