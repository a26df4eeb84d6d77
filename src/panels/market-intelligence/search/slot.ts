import type { Query } from '../../../lib/http.ts'
import type { Business, Progress, Sort } from '../records.ts'

export type SlotName = 'find-leads' | 'competitors'

/** Search results that haven't been saved yet. */
export interface SearchResults {
  /** Identifies the search. Loading another page keeps it. */
  token: number
  mode: 'local' | 'b2b'
  /** Describes the search. The list is saved with this text. */
  label: string
  results: readonly Business[]
  page: number
  hasMore: boolean
  total: number
  /** Needed to load the next page of the company search. */
  filters: Query
}

/** A deep dive that was started here. `ids` is null until the service has confirmed it. */
export interface DiveRun {
  ids: readonly (number | string)[] | null
  listId: number
  companyId: number | null
  focus: string
  note: string
}

/** One of the two search areas: a search with its results, or an opened list. */
export interface Slot {
  query: string
  searchResults: SearchResults | null
  listId: number | null
  progress: Progress | null
  searching: boolean
  saving: boolean
  error: string | null
  selectedKeys: ReadonlySet<string>
  /** Key of the expanded business. */
  openKey: string | null
  sort: Sort
  /** The business at which a list was opened, if any. The token is different each time. */
  openTarget: { resultId: number | null; token: number } | null
  focus: string
  showsDives: boolean
  dive: DiveRun | null
}

export const EMPTY_SLOT: Slot = {
  query: '',
  searchResults: null,
  listId: null,
  progress: null,
  searching: false,
  saving: false,
  error: null,
  selectedKeys: new Set(),
  openKey: null,
  sort: 'default',
  openTarget: null,
  focus: '',
  showsDives: false,
  dive: null,
}
