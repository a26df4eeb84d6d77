import type { ComponentType } from 'react'
import { definePanel, type PanelProps } from '../../kit/panels/index.ts'
import type { WorkspacePanelId, WorkspaceProvider } from '../../lib/panels.ts'

interface ServiceProps<Provider> extends PanelProps {
  provider: Provider
  onAsk: (text: string, driveFile?: object) => void
  onSetup: () => void
}

/** Services that have a different key in the Integrations panel. */
const INTEGRATION_NAMES: Partial<Record<WorkspaceProvider, string>> = { teams: 'microsoft_teams' }

/**
 * Defines one panel for each of the given services. These panels share the component that `load`
 * imports.
 */
const definePanels = <Provider extends WorkspaceProvider>(
  providers: readonly Provider[],
  load: () => Promise<{ default: ComponentType<ServiceProps<Provider>> }>,
) =>
  providers.map((provider) => {
    const id = `${provider as WorkspaceProvider}_workspace` as const
    return definePanel<WorkspacePanelId, ServiceProps<Provider>>({
      id,
      load,
      names: { assistant: id, dashboard: `${provider}Workspace` },
      wide: true,
      leaveQuestion: 'Discard unsaved workspace changes?',
      props: (host) => ({
        provider,
        onAsk: host.closeAndPrefill,
        onSetup: () =>
          host.open('integrations', { initialCategory: INTEGRATION_NAMES[provider] ?? provider }),
      }),
    })
  })

export const workspaces = [
  definePanels(
    ['hubspot', 'zoho', 'jobber', 'google_drive', 'dropbox', 'slack', 'teams', 'confluence'],
    () => import('./providers/ProviderWorkspace.tsx'),
  ),
  definePanels(['asana', 'trello', 'monday'], () => import('./boards/TaskBoardWorkspace.tsx')),
  definePanels(['jira', 'jobnimbus'], () => import('./jobs/JobsWorkspace.tsx')),
  definePanels(
    ['onedrive', 'github', 'procore'],
    () => import('./collections/CollectionWorkspace.tsx'),
  ),
  definePanels(['clio', 'opendental'], () => import('./practice/PracticeWorkspace.tsx')),
  definePanels(['zoho_people'], () => import('./people/PeopleWorkspace.tsx')),
].flat()
