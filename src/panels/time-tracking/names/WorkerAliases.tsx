import { Archive } from 'lucide-react'
import { UnsavedInputContext, useViewNavigation } from '../../../kit/context/index.ts'
import {
  Badge,
  Button,
  CheckboxField,
  confirmAction,
  EmptyState,
  HintText,
  List,
  ListOrStatus,
  RecordActions,
  RenameForm,
  Row,
  Section,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import {
  archiveWorkerOfAlias,
  removeWorkerAlias,
  renameWorkerOfAlias,
  restoreWorkerOfAlias,
} from '../requests.ts'
import type { Id, WorkerMap } from '../time.ts'
import type { TimeTracking } from '../useTimeTracking.ts'
import { AliasName, TimeSourceBadge } from './aliasParts.tsx'

const HINT =
  'Your team: staff & admins auto-appear here, synced workers from Harvest/Upwork/Paymo land here after first sync, and any worker you type manually in an entry is saved here for reuse. Archive contractors you no longer work with to hide them from the dropdown (their past entries stay intact).'
const PHONE_HINT =
  'Match imported names to your team. Archiving hides a worker from choices and keeps their past entries.'

/** Lists the names under which hours are imported, and the worker to which each name belongs. */
export function WorkerAliases({ timeTracking }: { timeTracking: TimeTracking }) {
  const { entries, aliases, workers, showArchived, setShowArchived, action } = timeTracking
  const isPhone = useIsPhone()
  /** The ID of the alias that is being edited, or null. */
  const editNavigation = useViewNavigation<Id | null>(null)
  const reloadWorkersAndAliases = () => Promise.all([workers.reload(), aliases.reload()])
  const confirmAndArchiveWorker = ({ id, display_name }: WorkerMap) => {
    const question = `Archive "${display_name}"? They'll no longer appear in the dropdown but existing entries are kept.`
    if (!confirmAction(question)) return
    void action.run(`archive ${id}`, display_name, async () => {
      await archiveWorkerOfAlias(id)
      await reloadWorkersAndAliases()
    })
  }
  const confirmAndRemoveAlias = ({ id, external_name }: WorkerMap) => {
    if (!confirmAction('Remove this worker mapping?')) return
    void action.run(`remove ${id}`, external_name, async () => {
      await removeWorkerAlias(id)
      await reloadWorkersAndAliases()
    })
  }

  const renderAliasActions = (alias: WorkerMap) =>
    alias.is_archived ? (
      <Button
        size="small"
        title="Unarchive"
        busy={action.isBusy(`restore ${alias.id}`)}
        onClick={() =>
          void action.run(`restore ${alias.id}`, alias.display_name, async () => {
            await restoreWorkerOfAlias(alias.id)
            await reloadWorkersAndAliases()
          })
        }
      >
        Restore
      </Button>
    ) : (
      <RecordActions
        name={alias.external_name}
        actions={[
          {
            icon: 'edit',
            label: 'Edit display name',
            onSelect: () => editNavigation.show(alias.id),
          },
          {
            icon: <Archive aria-hidden="true" />,
            label: 'Archive',
            title: 'Archive (hides from dropdown, keeps past entries)',
            busy: action.isBusy(`archive ${alias.id}`),
            hidesRow: !showArchived,
            onSelect: () => confirmAndArchiveWorker(alias),
          },
          {
            icon: 'delete',
            label: 'Permanently remove alias',
            tone: 'danger',
            busy: action.isBusy(`remove ${alias.id}`),
            onSelect: () => confirmAndRemoveAlias(alias),
          },
        ]}
      />
    )

  return (
    <Section title="Workers & Aliases" toolGroup="work" collapsible="phone" hidesTitleFromAssistant>
      <HintText>{isPhone ? PHONE_HINT : HINT}</HintText>
      <CheckboxField
        label="Show archived"
        assistantFieldName="showArchivedWorkers"
        value={showArchived}
        onChange={setShowArchived}
      />
      <ListOrStatus
        loadState={aliases}
        count={aliases.data?.workers.length ?? 0}
        empty={
          <EmptyState
            icon="person"
            title="No workers yet."
            text="Log a time entry, sync an integration, or add a staff user to populate this list."
          />
        }
      >
        <UnsavedInputContext value={editNavigation.inputTracker}>
          <List aria-busy={aliases.isPreviousData}>
            {aliases.data?.workers.map((alias) =>
              alias.id === editNavigation.view ? (
                <li key={alias.id}>
                  <RenameForm
                    label="Display name"
                    assistantFieldName="editWorkerMapName"
                    name={alias.display_name}
                    onSave={async (name) => {
                      await renameWorkerOfAlias(alias.id, name)
                      // Reload the entries and workers. Otherwise, hours would still be logged
                      // under the old name.
                      void entries.reload()
                      await reloadWorkersAndAliases()
                    }}
                    onClose={() => editNavigation.leave(null)}
                  />
                </li>
              ) : (
                <Row
                  key={alias.id}
                  className="qv-work-alias-row"
                  data-archived={alias.is_archived || undefined}
                  title={<AliasName from={alias.external_name} to={alias.display_name} />}
                  endContent={
                    <>
                      <TimeSourceBadge source={alias.source} />{' '}
                      {alias.is_archived && <Badge>Archived</Badge>}
                    </>
                  }
                  actions={renderAliasActions(alias)}
                />
              ),
            )}
          </List>
        </UnsavedInputContext>
      </ListOrStatus>
    </Section>
  )
}
