/*
 * Connects the form for automatic updates to one workspace: it supplies the current settings, the
 * texts and the views that can be updated, and reports to the panel adapter that the settings are
 * open.
 */
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { AutoUpdateSettings, DEFAULT_TEXTS } from './AutoUpdateSettings.tsx'
import type { UpdateSettings } from './records.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

interface WorkspaceSettingsProps {
  config: WorkspaceConfig
  workspace: Workspace
  settings: UpdateSettings
  onClose: () => void
}

/** Settings for the automatic updates of this workspace. */
export function WorkspaceSettings(props: WorkspaceSettingsProps) {
  const { config, workspace, settings, onClose } = props
  const { provider, guidance, updatesHelp } = config
  const { view, snapshotLoad, requests } = workspace
  const toast = useToast()
  usePanelAdapter({
    view: 'settings',
    selected: { provider, scope: view.id },
    loading: snapshotLoad.loading,
    guidance,
  })
  return (
    <AutoUpdateSettings
      settings={settings}
      texts={{ ...DEFAULT_TEXTS, about: updatesHelp }}
      views={config.getUpdatableViews(view)}
      save={async (newSettings) => {
        // The order matters: if saving rejects, neither the toast nor the reload runs, so a failed
        // save isn't announced as a success. Reloading afterwards fetches the snapshot again with
        // the new settings already stored.
        await requests.saveSettings(newSettings)
        toast('Workspace settings saved.')
        await snapshotLoad.reload()
      }}
      onClose={onClose}
    />
  )
}
