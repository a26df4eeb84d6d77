import { use, useState } from 'react'
import { UnsavedInputContext } from '../../../kit/context/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import type { WorkspaceRecord } from '../workspace/records.ts'
import type { InitialListState } from './PeopleList.tsx'

export type PeopleTabs = ReturnType<typeof usePeopleTabs>

/** Holds which tab is open, and which record is expanded in its list. */
export function usePeopleTabs(viewIds: readonly string[]) {
  /** "overview", "history", "settings", or the ID of a list. */
  const [tab, setTab] = useState('overview')
  /** Stays set while another tab is open, because questions to the assistant mention it. */
  const [lastOpenedList, setLastOpenedList] = useState<{ viewId: string } & InitialListState>({
    viewId: 'people',
  })
  /** The list doesn't store this itself, because the assistant needs it, too. */
  const [expandedRecordId, setExpandedRecordId] = useState<WorkspaceRecord['id'] | null>(null)
  const unsavedInput = use(UnsavedInputContext)
  const toast = useToast()

  function showTab(newTab: string, initialListState: InitialListState) {
    setTab(newTab)
    setExpandedRecordId(initialListState.recordIdToReveal ?? null)
    if (viewIds.includes(newTab)) setLastOpenedList({ viewId: newTab, ...initialListState })
  }

  return {
    tab,
    lastOpenedList,
    expandedRecordId,
    setExpandedRecordId,
    openTab(newTab: string, initialListState: InitialListState = {}) {
      const isLeavingSettings = tab === 'settings' && newTab !== 'settings'
      if (isLeavingSettings && unsavedInput.hasUnsavedInput())
        toast('Save or cancel the settings changes first.', 'warning')
      else
        unsavedInput.confirmLeave(
          () => showTab(newTab, initialListState),
          'Discard unsaved changes?',
        )
    },
    /** Call this after the settings were saved or canceled. */
    closeSettings: () => setTab('overview'),
  }
}
