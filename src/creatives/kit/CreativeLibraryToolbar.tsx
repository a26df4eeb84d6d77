import type { ReactNode } from 'react'
import { useActionRunner, useFlashMessage } from '../../kit/data/index.ts'
import {
  ErrorNotices,
  IconButton,
  SearchField,
  Toolbar,
  ViewSwitch,
  type ListView,
} from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import './library-toolbar.css'

interface CreativeLibraryToolbarProps {
  /** What the list contains, such as "designs". */
  label: string
  query: string
  onQuery: (query: string) => void
  view: ListView
  onView: (view: ListView) => void
  /** Reloads the list. Rejects if that fails. */
  onRefresh?: (() => unknown) | undefined
  busy?: boolean
  /** Number of items that match the search. */
  count: number
  /** Filters before the search field. */
  children?: ReactNode
}

/**
 * The toolbar above each list in the Creatives panel, with the search and the buttons for switching
 * between cards and rows.
 */
export function CreativeLibraryToolbar(props: CreativeLibraryToolbarProps) {
  const { label, query, onQuery, view, onView, onRefresh, busy = false, count } = props
  const action = useActionRunner()
  const [refreshMessage, showRefreshMessage] = useFlashMessage()
  const searchText = query.trim()
  // On phones, the number of all items isn't worth the space.
  const isHiddenOnPhones = !refreshMessage && !searchText
  const refreshLibraryList = async () => {
    if (await action.run('refresh', () => onRefresh?.())) showRefreshMessage('List refreshed.')
  }
  return (
    <>
      <Toolbar className="qv-library-toolbar">
        {props.children}
        <SearchField label={`Search ${label}`} value={query} onChange={onQuery} debounceMs={0} />
        <span
          role="status"
          // Don't announce the number of matches to screen readers while the user types, because
          // `ListOrStatus` already does.
          aria-live={searchText && !refreshMessage ? 'off' : undefined}
          data-quiet={isHiddenOnPhones ? '' : undefined}
        >
          {refreshMessage ??
            formatCountWithNoun(count, 'match', 'matches') + (searchText && ` for “${searchText}”`)}
        </span>
        <ViewSwitch label={`${label} view`} view={view} onChange={onView} />
        {onRefresh && (
          <IconButton
            icon="refresh"
            label="Refresh"
            busy={action.busy}
            disabled={busy}
            onClick={() => void refreshLibraryList()}
          />
        )}
      </Toolbar>
      <ErrorNotices actionRunner={action} />
    </>
  )
}
