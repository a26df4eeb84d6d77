import { useState } from 'react'
import { useUnsavedInputTracker, useViewNavigation } from '../../kit/context/index.ts'
import type { TeamAccess } from './expenses.ts'
import { getExpenseTabs, type ExpenseTab } from './tabs.ts'
import { DASHBOARD, getVisibleList, isEntryFormView, type View } from './views.ts'

interface NavigationOptions {
  access: TeamAccess | undefined
  /** Removes the results and errors of earlier actions when the user opens the dashboard. */
  clearMessages: () => void
}

/**
 * Holds the panel's current view and the selected tab of its dashboard. The functions that begin
 * with `open` are for the user's clicks, and ask about unsaved input first.
 */
export function useExpenseNavigation({ access, clearMessages }: NavigationOptions) {
  const {
    view,
    show: openView,
    leave,
    inputTracker: formInputTracker,
  } = useViewNavigation<View>(DASHBOARD)
  // `openView` doesn't ask about unsaved input in a tab if the dashboard stays open, so the tabs
  // need their own tracker.
  const tabInputTracker = useUnsavedInputTracker()
  const [selectedTab, setSelectedTab] = useState<ExpenseTab>('all')
  // The available tabs depend on the user's permissions, so the selected one can be missing.
  const tabs = getExpenseTabs(access)
  const tab = tabs.some(({ value }) => value === selectedTab) ? selectedTab : 'all'

  const openDashboard = (onOpened?: () => void) =>
    openView(DASHBOARD, () => {
      clearMessages()
      onOpened?.()
    })
  /** For a view that is done, such as a saved form. */
  const returnToDashboard = () => leave(DASHBOARD)

  return {
    view,
    tabs,
    tab,
    tabLabel: tabs.find(({ value }) => value === tab)?.label,
    visibleList: getVisibleList(view, tab),
    formInputTracker,
    tabInputTracker,
    openView,
    openDashboard,
    openTab: (newTab: ExpenseTab) =>
      tabInputTracker.confirmLeave(() => openDashboard(() => setSelectedTab(newTab))),
    returnToDashboard,
    /** Shows a tab that has new content. If the user is filling in a form, it stays open. */
    showUpdatedTab(updatedTab: ExpenseTab) {
      setSelectedTab(updatedTab)
      if (!isEntryFormView(view)) returnToDashboard()
    },
  }
}
