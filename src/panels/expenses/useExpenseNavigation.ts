import { useState } from 'react'
import { useUnsavedInputTracker, useViewNavigation } from '../../kit/context/index.ts'
import type { TeamAccess } from './expenses.ts'
import { getExpenseTabs, type ExpenseTab } from './tabs.ts'
import { DASHBOARD, getPanelContent, type View } from './views.ts'

interface NavigationOptions {
  access: TeamAccess | undefined
  /** Removes the results and errors of earlier actions when the user opens the dashboard. */
  clearMessages: () => void
}

export type ExpenseNavigation = ReturnType<typeof useExpenseNavigation>

/** Holds the panel's current view and the selected tab of its dashboard. */
export function useExpenseNavigation({ access, clearMessages }: NavigationOptions) {
  const {
    view,
    show: openView,
    leave,
    inputTracker: formInputTracker,
  } = useViewNavigation<View>(DASHBOARD)
  const tabInputTracker = useUnsavedInputTracker()
  const [selectedTab, setSelectedTab] = useState<ExpenseTab>('all')
  // The available tabs depend on the user's permissions, so the selected one can be missing.
  const tabs = getExpenseTabs(access)
  const tab = tabs.some(({ value }) => value === selectedTab) ? selectedTab : 'all'

  const content = getPanelContent(view, tab)
  const isDashboard = view.at === 'dashboard'

  const openDashboard = (onOpened?: () => void) =>
    openView(DASHBOARD, () => {
      clearMessages()
      onOpened?.()
    })
  const returnToDashboard = () => leave(DASHBOARD)

  return {
    view,
    tabs,
    tab,
    tabLabel: tabs.find(({ value }) => value === tab)?.label,
    content,
    isDashboard,
    isAllExpensesTab: isDashboard && tab === 'all',
    formInputTracker,
    tabInputTracker,

    // For clicks. These ask about unsaved input first.
    openView,
    openDashboard,
    openTab: (newTab: ExpenseTab) =>
      // The dashboard stays open, so `openDashboard` doesn't ask about input in the current tab.
      tabInputTracker.confirmLeave(() => openDashboard(() => setSelectedTab(newTab))),

    // For views that are done, such as a saved form. These don't ask.
    returnToDashboard,
    /** Shows a tab that has new content. If the user is filling in a form, it stays open. */
    showUpdatedTab(updatedTab: ExpenseTab) {
      setSelectedTab(updatedTab)
      if (content !== 'entry form') returnToDashboard()
    },
  }
}
