import { useState } from 'react'
import { useConfirmLeave } from '../../../kit/context/index.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

export type WorkspaceNavigation = ReturnType<typeof useWorkspaceSection>

interface SectionOptions {
  config: WorkspaceConfig
  workspace: Workspace
  isAccountChanging: boolean
}

/**
 * Selects which section the workspace displays: the records of the open view, such as a folder, the
 * history with recent changes, or the settings. Most tabs open a view, and the last one opens the
 * history.
 */
export function useWorkspaceSection({ config, workspace, isAccountChanging }: SectionOptions) {
  const { view, snapshotLoad, isOpeningView } = workspace
  const [selectedSection, setSection] = useState<'records' | 'history' | 'settings'>('records')
  const confirmLeave = useConfirmLeave('Discard unsaved settings?')
  const confirmLeaveSettings = (onConfirmed: () => void) =>
    selectedSection === 'settings' ? confirmLeave(onConfirmed) : onConfirmed()

  // Hide the history if the user has lost access to the records.
  const hasLostAccess =
    !view.snapshot && Boolean(snapshotLoad.error) && config.lostAccessStatuses !== undefined
  const section = hasLostAccess || isAccountChanging ? 'records' : selectedSection

  return {
    section,
    selectedTab: section === 'records' ? config.getSelectedTab(view) : section,
    /**
     * While another account or view is loading, the user can't open tabs or settings, because they
     * would be replaced when it has loaded.
     */
    isDisabled: isAccountChanging || isOpeningView,
    showRecords: () => setSection('records'),
    showSettings: () => setSection('settings'),
    toggleSettings: () =>
      confirmLeaveSettings(() =>
        setSection(selectedSection === 'settings' ? 'records' : 'settings'),
      ),
    openTab: (tabValue: string) =>
      confirmLeaveSettings(() => {
        if (tabValue === 'history') return setSection('history')
        setSection('records')
        const target = config.getTabs(view).find(({ value }) => value === tabValue)?.to
        if (typeof target === 'string') workspace.switchView(target)
        else if (target) void workspace.openByDescriptor(target)
      }),
  }
}
