import { useState } from 'react'
import { useConfirmLeave } from '../../../kit/context/index.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

interface SectionOptions {
  config: WorkspaceConfig
  workspace: Workspace
  isAccountChanging: boolean
}

/**
 * Selects what the workspace displays: the records of the open view, the history with recent
 * changes, or the settings. The tabs open a view or the history.
 */
export function useWorkspaceSection({ config, workspace, isAccountChanging }: SectionOptions) {
  const { view, snapshotLoad } = workspace
  const [section, setSection] = useState<'records' | 'history' | 'settings'>('records')
  const confirmLeave = useConfirmLeave('Discard unsaved settings?')
  const confirmLeaveSettings = (onConfirmed: () => void) =>
    section === 'settings' ? confirmLeave(onConfirmed) : onConfirmed()

  // Hide the history if the user has lost access to the records.
  const hasLostAccess =
    !view.snapshot && Boolean(snapshotLoad.error) && config.lostAccessStatuses !== undefined

  return {
    section: hasLostAccess || isAccountChanging ? 'records' : section,
    showRecords: () => setSection('records'),
    showSettings: () => setSection('settings'),
    toggleSettings: () =>
      confirmLeaveSettings(() => setSection(section === 'settings' ? 'records' : 'settings')),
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
