import type { Query } from '../../../lib/http.ts'
import type { Business, Progress, Sort } from '../records.ts'

export type SlotName = 'find-leads' | 'competitors'

/** What a search has found and nobody has saved yet. */
export interface Found {
  /** Tells one search from the next, whatever page it is on. */
  token: number
  mode: 'local' | 'b2b'
  /** What was searched for, in words: the list is saved under them. */
  label: string
  results: readonly Business[]
  page: number
  hasMore: boolean
  total: number
  /** For the next page of the directory. */
  filters: Query
}

/** A deep dive that was begun here, and what it is about. */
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
  found: Found | null
  listId: number | null
  progress: Progress | null
  searching: boolean
  saving: boolean
  error: string | null
  ticked: ReadonlySet<string>
  /** The business that is unfolded. */
  openKey: string | null
  sort: Sort
  /** Where an opened list begins; the token tells one opening from the next. */
  place: { resultId: number | null; token: number } | null
  focus: string
  showsDives: boolean
  dive: DiveRun | null
}

export const EMPTY_SLOT: Slot = {
  query: '',
  found: null,
  listId: null,
  progress: null,
  searching: false,
  saving: false,
  error: null,
  ticked: new Set(),
  openKey: null,
  sort: 'default',
  place: null,
  focus: '',
  showsDives: false,
  dive: null,
}
