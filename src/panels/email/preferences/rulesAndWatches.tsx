import { useState, type ReactNode } from 'react'
import { useActionRunner, type Loaded } from '../../../kit/data/index.ts'
import { Button, SearchField, Select, Toolbar, useToast } from '../../../kit/ui/index.ts'
import { useRequestQueue } from '../useRequestQueue.ts'
import {
  archiveOrRestorePreferenceEntry,
  type EmailPreferencesRecord,
  type EntryKind,
  type ListStatus,
  type SenderRule,
} from './preferences.ts'

// What the lists of sender rules and priority watches have in common.

/** Both lists share one filter and one search. */
interface ListFilter {
  status: ListStatus
  changeStatus: (status: ListStatus) => void
  search: string
  changeSearch: (search: string) => void
}

export interface ListProps {
  /** The rules and watches that match the filter. */
  filteredLists: Loaded<EmailPreferencesRecord>
  filter: ListFilter
  /** Reloads both lists after an entry was saved. */
  onSaved: () => Promise<void>
  /** Called with the kind of entry whose form opens, or with null when the form closes. */
  onEditing: (kind: EntryKind | null) => void
}

const STATUSES = [
  { value: 'active', label: 'Active' },
  { value: 'archived', label: 'Archived' },
] as const

interface ListToolsProps {
  filter: ListFilter
  /** The button that adds an entry to the list. */
  children: ReactNode
}

export const ListTools = ({ filter, children }: ListToolsProps) => (
  <Toolbar>
    <Select
      aria-label="Show rules and watches"
      assistantFieldName="listStatus"
      value={filter.status}
      onChange={filter.changeStatus}
      options={STATUSES}
    />
    <SearchField
      label="Search rules and watches"
      debounceMs={350}
      value={filter.search}
      onChange={filter.changeSearch}
    />
    {filter.status === 'active' && children}
  </Toolbar>
)

/**
 * Returns the number of entries that match the search in the email preferences. The search applies
 * to two lists, so their results are added up.
 */
export const countSenderRulesAndPriorityWatches = ({ data }: ListProps['filteredLists']) =>
  data && data.sender_rules.length + data.priority_watches.length

interface EntryFormOptions<Entry> {
  kind: EntryKind
  savedEntries: readonly Entry[]
  onEditing: ListProps['onEditing']
}

/** Holds which entry of a list is being added or edited. */
export function useEntryForm<Entry extends { id?: unknown }>({
  kind,
  savedEntries,
  onEditing,
}: EntryFormOptions<Entry>) {
  const [openedEntry, setOpenedEntry] = useState<Entry | null>(null)
  const latestSavedEntry = savedEntries.find(({ id }) => id === openedEntry?.id)
  return {
    /**
     * The entry to pass to the form, or null if the form is closed. This is always the latest saved
     * version, which the form combines with unsaved input.
     */
    editedEntry: latestSavedEntry ?? openedEntry,
    openForm(entry: Entry) {
      setOpenedEntry(entry)
      onEditing(kind)
    },
    closeForm() {
      setOpenedEntry(null)
      onEditing(null)
    },
  }
}

interface EntryActionOptions {
  kind: EntryKind
  /** Name of this kind of entry in messages, for example "Sender rule". */
  entryLabel: string
  /** Status of the listed entries. */
  status: ListStatus
  onSaved: ListProps['onSaved']
}

/** Saves, archives and restores the entries of a list. */
export function useEntryActions({ kind, entryLabel, status, onSaved }: EntryActionOptions) {
  const archiveAction = useActionRunner()
  const queueRequest = useRequestQueue()
  const toast = useToast(3000)

  /** Runs the request that saves an entry, shows a message, and reloads the lists. */
  const saveAndReload = async (sendRequest: () => Promise<unknown>, successMessage: string) => {
    await sendRequest()
    toast(successMessage)
    await onSaved()
  }

  const verb: 'archive' | 'restore' = status === 'active' ? 'archive' : 'restore'
  /** Doesn't ask for confirmation, because nothing is lost. */
  const archiveOrRestore = (entry: ArchivableEntry, entryName: string) =>
    archiveAction.run(`${verb} ${entry.id}`, entryName, () =>
      saveAndReload(
        () => queueRequest(() => archiveOrRestorePreferenceEntry(kind, entry, verb)),
        `${entryLabel} ${verb}d.`,
      ),
    )

  return { archiveAction, verb, saveAndReload, archiveOrRestore }
}

type ArchivableEntry = Pick<SenderRule, 'id' | 'version'>

interface ArchiveOrRestoreButtonProps {
  entry: ArchivableEntry
  entryName: string
  entryActions: ReturnType<typeof useEntryActions>
}

/** Archives an entry or, in the list of archived entries, restores it. */
export function ArchiveOrRestoreButton({
  entry,
  entryName,
  entryActions,
}: ArchiveOrRestoreButtonProps) {
  const { archiveAction, verb, archiveOrRestore } = entryActions
  return (
    <Button
      tone="quiet"
      size="small"
      busy={archiveAction.isBusy(`${verb} ${entry.id}`)}
      hidesRow
      onClick={() => void archiveOrRestore(entry, entryName)}
    >
      {verb === 'archive' ? 'Archive' : 'Restore'}
    </Button>
  )
}
