import type { ReactNode } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import { SearchField, Select, Toolbar } from '../../../kit/ui/index.ts'
import type { EmailPreferencesRecord, EntryKind, ListStatus } from './preferences.ts'

/** Props of the two lists in the email preferences: sender rules and priority watches. */
export interface EntryListProps {
  /** The entries of both lists that match the filter. */
  filteredRulesAndWatches: Loaded<EmailPreferencesRecord>
  filter: EntryListFilter
  /** Reloads both lists after an entry was saved. */
  onSaved: () => Promise<void>
  /** Called with the kind of entry whose form opens, or with null when the form closes. */
  onEditing: (kind: EntryKind | null) => void
}

/** The selected status and search. They apply to both lists. */
interface EntryListFilter {
  status: ListStatus
  changeStatus: (status: ListStatus) => void
  search: string
  changeSearch: (search: string) => void
}

interface EntryListToolbarProps {
  filter: EntryListFilter
  /** Buttons such as "Add Rule". They are hidden while the lists show archived entries. */
  children: ReactNode
}

export const EntryListToolbar = ({ filter, children }: EntryListToolbarProps) => (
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

const STATUSES = [
  { value: 'active', label: 'Active' },
  { value: 'archived', label: 'Archived' },
] as const

/** Returns how many entries of both lists match the search. */
export const countRulesAndWatches = ({ data }: EntryListProps['filteredRulesAndWatches']) =>
  data && data.sender_rules.length + data.priority_watches.length
