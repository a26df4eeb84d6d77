import type { ReactNode } from 'react'
import { useActionRunner, type Loaded } from '../../../kit/data/index.ts'
import { Button, SearchField, Select, Toolbar, useToast } from '../../../kit/ui/index.ts'
import { useRequestQueue } from '../useRequestQueue.ts'
import {
  archiveOrRestorePreferenceEntry,
  type EmailPreferencesRecord,
  type ListStatus,
  type SenderRule,
} from './preferences.ts'

/**
 * Props of the two lists in the email preferences: rules for senders, and people and topics to
 * watch for. Both lists share one filter and one search.
 */
export interface ListProps {
  lists: Loaded<EmailPreferencesRecord>
  status: ListStatus
  onStatus: (status: ListStatus) => void
  search: string
  onSearch: (search: string) => void
  /** Reloads both lists after an entry was saved. */
  onSaved: () => Promise<void>
  onEditing: (what: 'rule' | 'watch' | null) => void
}

const STATUSES = [
  { value: 'active', label: 'Active' },
  { value: 'archived', label: 'Archived' },
] as const

interface ListToolsProps extends Pick<ListProps, 'status' | 'onStatus' | 'search' | 'onSearch'> {
  /** The button that adds an entry to the list. */
  children: ReactNode
}

export const ListTools = ({ status, onStatus, search, onSearch, children }: ListToolsProps) => (
  <Toolbar>
    <Select
      aria-label="Show rules and watches"
      assistantFieldName="listStatus"
      value={status}
      onChange={onStatus}
      options={STATUSES}
    />
    <SearchField
      label="Search rules and watches"
      debounceMs={350}
      value={search}
      onChange={onSearch}
    />
    {status === 'active' && children}
  </Toolbar>
)

/**
 * Returns the number of entries that match the search in the email preferences. The search applies
 * to two lists, so their results are added up.
 */
export const countSenderRulesAndPriorityWatches = ({ data }: ListProps['lists']) =>
  data && data.sender_rules.length + data.priority_watches.length

/**
 * Provides what the lists of sender rules and priority watches have in common: saving a form, and a
 * button that archives or restores an entry. The button doesn't ask for confirmation, because
 * nothing is lost.
 */
export function usePreferenceEntryActions(
  kind: 'sender-rules' | 'priority-watches',
  entryLabel: string,
  { status, onSaved }: ListProps,
) {
  const action = useActionRunner()
  const queueRequest = useRequestQueue()
  const toast = useToast(3000)
  const verb = status === 'active' ? 'archive' : 'restore'
  return {
    action,
    /** Runs the request that saves an entry, shows a message, and reloads the lists. */
    save: async (work: () => Promise<unknown>, message: string) => {
      await work()
      toast(message)
      await onSaved()
    },
    renderArchiveOrRestoreButton: (
      entry: Pick<SenderRule, 'id' | 'version'>,
      entryName: string,
    ) => (
      <Button
        tone="quiet"
        size="small"
        busy={action.isBusy(`${verb} ${entry.id}`)}
        hidesRow
        onClick={() =>
          void action.run(`${verb} ${entry.id}`, entryName, async () => {
            await queueRequest(() => archiveOrRestorePreferenceEntry(kind, entry, verb))
            toast(`${entryLabel} ${verb}d.`)
            await onSaved()
          })
        }
      >
        {verb === 'archive' ? 'Archive' : 'Restore'}
      </Button>
    ),
  }
}
