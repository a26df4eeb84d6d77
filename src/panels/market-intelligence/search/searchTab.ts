import type { Query } from '../../../lib/http.ts'
import type { Sort } from '../businesses.ts'
import type { Business, Progress } from '../records.ts'

export type SearchTabName = 'find-leads' | 'competitors'

/** Search results that haven't been saved yet. */
export interface SearchResults {
  /** Identifies the search. Loading more results of the same search doesn't change it. */
  searchId: number
  /** Whether they come from the company directory, and not from the search for places. */
  isFromDirectory: boolean
  /** Describes the search in words. It is saved with the list. */
  label: string
  results: readonly Business[]
  page: number
  hasMore: boolean
  total: number
  /** Parameters of a company search, for loading the next page. Empty for other searches. */
  filters: Query
}

/**
 * A deep dive (detailed research) that the user has started for businesses of a list. `ids` is null
 * until the service has confirmed it.
 */
export interface DeepDiveRun {
  ids: readonly (number | string)[] | null
  listId: number
  companyId: number | null
  researchQuestion: string
  note: string
}

/** State of the tab "Find Leads" or "Competitors": a search with its results, or an opened list. */
export interface SearchTab {
  query: string
  searchResults: SearchResults | null
  listId: number | null
  progress: Progress | null
  searching: boolean
  saving: boolean
  error: string | null
  selectedKeys: ReadonlySet<string>
  /** Key of the expanded business. */
  expandedKey: string | null
  sort: Sort
  /**
   * Set each time a saved list is opened, at the time `openedAt` in milliseconds. If a notice about
   * a business has opened it, `resultId` is the id of this business, to which the list scrolls.
   */
  openTarget: { resultId: number | null; openedAt: number } | null
  researchQuestion: string
  showsDeepDives: boolean
  deepDiveRun: DeepDiveRun | null
}

export const EMPTY_SEARCH_TAB: SearchTab = {
  query: '',
  searchResults: null,
  listId: null,
  progress: null,
  searching: false,
  saving: false,
  error: null,
  selectedKeys: new Set(),
  expandedKey: null,
  sort: 'default',
  openTarget: null,
  researchQuestion: '',
  showsDeepDives: false,
  deepDiveRun: null,
}
