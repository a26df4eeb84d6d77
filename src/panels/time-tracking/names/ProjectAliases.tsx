import { UnsavedInputContext, useViewNavigation } from '../../../kit/context/index.ts'
import {
  confirmAction,
  EmptyState,
  HintText,
  List,
  ListOrStatus,
  RecordActions,
  RenameForm,
  Row,
  Section,
} from '../../../kit/ui/index.ts'
import { removeProjectAlias, renameProjectOfAlias } from '../requests.ts'
import type { Id, ProjectMap } from '../time.ts'
import type { TimeTracking } from '../useTimeTracking.ts'
import { AliasName, TimeSourceBadge } from './aliasParts.tsx'

/** Lists the project names that other tools use, and the project to which each name belongs. */
export function ProjectAliases({ timeTracking }: { timeTracking: TimeTracking }) {
  const { budgets, entries, aliases, sources, action } = timeTracking
  /** The ID of the alias that is being edited, or null. */
  const editNavigation = useViewNavigation<Id | null>(null)
  const confirmAndRemoveAlias = ({ id, external_project }: ProjectMap) => {
    if (!confirmAction('Remove this project mapping?')) return
    void action.run(`remove project ${id}`, external_project, async () => {
      await removeProjectAlias(id)
      await aliases.reload()
    })
  }
  return (
    <Section title="Project Aliases" toolGroup="work" collapsible="phone" hidesTitleFromAssistant>
      <HintText>
        Maps Harvest, Upwork, and Paymo project names to your internal project names so hours roll
        up correctly in budgets and reports.
      </HintText>
      <ListOrStatus
        loadState={aliases}
        count={aliases.data?.projects.length ?? 0}
        empty={
          <EmptyState
            icon="folder"
            title="No project mappings yet."
            text={
              sources.harvest.data?.status === 'connected'
                ? 'After syncing, unmatched project names from Harvest will appear here for you to map.'
                : 'Connect Harvest, Upwork, or Paymo above first. After syncing, project aliases will be created for any new project names found.'
            }
          />
        }
      >
        <UnsavedInputContext value={editNavigation.inputTracker}>
          <List>
            {aliases.data?.projects.map((alias) =>
              alias.id === editNavigation.view ? (
                <li key={alias.id}>
                  <RenameForm
                    label="Project display name"
                    assistantFieldName="editProjectMapName"
                    name={alias.display_project}
                    onSave={async (name) => {
                      await renameProjectOfAlias(alias.id, name)
                      void entries.reload()
                      void budgets.reload()
                      await aliases.reload()
                    }}
                    onClose={() => editNavigation.leave(null)}
                  />
                </li>
              ) : (
                <Row
                  key={alias.id}
                  title={<AliasName from={alias.external_project} to={alias.display_project} />}
                  endContent={<TimeSourceBadge source={alias.source} />}
                  actions={
                    <RecordActions
                      name={alias.external_project}
                      actions={[
                        {
                          icon: 'edit',
                          label: 'Edit',
                          onSelect: () => editNavigation.show(alias.id),
                        },
                        {
                          icon: 'delete',
                          label: 'Remove',
                          tone: 'danger',
                          busy: action.isBusy(`remove project ${alias.id}`),
                          onSelect: () => confirmAndRemoveAlias(alias),
                        },
                      ]}
                    />
                  }
                />
              ),
            )}
          </List>
        </UnsavedInputContext>
      </ListOrStatus>
    </Section>
  )
}
