import { useState } from 'react'
import type { Descriptor } from './records.ts'

/** A view, as far as it is known before its records have loaded. */
export interface KnownView {
  scope: string
  descriptor?: Descriptor | null | undefined
  name?: string | undefined
}

/**
 * The history of the workspace's back button. `displayScope` loads and displays the view with this
 * scope.
 */
export function useViewHistory(displayScope: (scope: string) => void) {
  const [previousViews, setPreviousViews] = useState<readonly KnownView[]>([])
  const [lastOpenedView, setLastOpenedView] = useState<KnownView | null>(null)

  function displayView(newView: KnownView) {
    setLastOpenedView(newView)
    displayScope(newView.scope)
  }

  const previousView = previousViews.at(-1)
  return {
    /** Returns what was known about this view when `openView` or `goBack` opened it, or null. */
    getKnownView: (scope: string) => (lastOpenedView?.scope === scope ? lastOpenedView : null),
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
