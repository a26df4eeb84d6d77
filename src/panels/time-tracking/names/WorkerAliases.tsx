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
  ListStatusMessages,
  RecordActions,
  RenameForm,
  Row,
  Section,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import {
  archiveWorker,
  removeWorkerAlias,
  renameWorkerOfAlias,
  restoreWorker,
  type Id,
  type WorkerMap,
} from '../time.ts'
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
  const editing = useViewNavigation<Id | null>(null)
  const reloadWorkersAndAliases = () => Promise.all([workers.reload(), aliases.reload()])
  const confirmAndArchiveWorker = ({ id, display_name }: WorkerMap) => {
    const question = `Archive "${display_name}"? They'll no longer appear in the dropdown but existing entries are kept.`
    if (!confirmAction(question)) return
    void action.run(`archive ${id}`, display_name, async () => {
      await archiveWorker(id)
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

  const renderWorkerActions = (worker: WorkerMap) =>
    worker.is_archived ? (
      <Button
        size="small"
        title="Unarchive"
        busy={action.isBusy(`restore ${worker.id}`)}
        onClick={() =>
          void action.run(`restore ${worker.id}`, worker.display_name, async () => {
            await restoreWorker(worker.id)
            await reloadWorkersAndAliases()
          })
        }
      >
        Restore
      </Button>
    ) : (
      <RecordActions
        name={worker.external_name}
        actions={[
          { icon: 'edit', label: 'Edit display name', onSelect: () => editing.show(worker.id) },
          {
            icon: <Archive aria-hidden="true" />,
            label: 'Archive',
            title: 'Archive (hides from dropdown, keeps past entries)',
            busy: action.isBusy(`archive ${worker.id}`),
            hidesRow: !showArchived,
            onSelect: () => confirmAndArchiveWorker(worker),
          },
          {
            icon: 'delete',
            label: 'Permanently remove alias',
            tone: 'danger',
            busy: action.isBusy(`remove ${worker.id}`),
            onSelect: () => confirmAndRemoveAlias(worker),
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
      <ListStatusMessages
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
        <UnsavedInputContext value={editing.inputTracker}>
          <List aria-busy={aliases.isPreviousData}>
            {aliases.data?.workers.map((alias) =>
              alias.id === editing.view ? (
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
                    onClose={() => editing.leave(null)}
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
                  actions={renderWorkerActions(alias)}
                />
              ),
            )}
          </List>
        </UnsavedInputContext>
      </ListStatusMessages>
    </Section>
  )
}
