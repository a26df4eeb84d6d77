import { IconButton, Select } from '../../../kit/ui/index.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

interface LocationBarProps {
  config: WorkspaceConfig
  workspace: Workspace
}

/**
 * Shows the location of the open view, such as a folder or project, with a back button and a menu
 * for opening other saved locations.
 */
export function LocationBar({ config, workspace }: LocationBarProps) {
  const { view, action, goBack, openSavedView } = workspace
  const location = config.getLocation?.(view)
  if (!location) return null
  const { name } = location
  const otherLocations = view.isSample ? [] : location.saved.filter(({ id }) => id !== view.id)

  const selectedTab = config.getSelectedTab(view)
  const selectedTabLabel = config.getTabs(view).find(({ value }) => value === selectedTab)?.label
  const canNavigate = goBack !== undefined || otherLocations.length > 0
  // The selected tab already shows this name, so only screen readers need it.
  if (!canNavigate && selectedTabLabel === name) return <h3 className="qv-hidden-text">{name}</h3>

  return (
    <div className="qv-workspace-location">
      {goBack && (
        <IconButton icon="back" label="Previous location" disabled={action.busy} onClick={goBack} />
      )}
      <h3 className="qv-record-name">{name}</h3>
      {otherLocations.length > 0 && (
        <Select
          aria-label="Saved location"
          value=""
          disabled={action.busy}
          options={[
            { value: '', label: 'Saved locations…' },
            ...otherLocations.map(({ id, label }) => ({ value: id, label })),
          ]}
          onChange={(selectedId) => {
            const selectedView = otherLocations.find(({ id }) => id === selectedId)
            if (selectedView) openSavedView(selectedView)
          }}
        />
      )}
    </div>
  )
}
