import { useAction, useFlash } from '../../kit/data/index.ts'
import {
  Failures,
  IconButton,
  SearchField,
  Toolbar,
  ViewSwitch,
  type ListView,
} from '../../kit/ui/index.ts'
import { plural } from '../../lib/text.ts'
import './library-toolbar.css'

interface CreativeLibraryToolbarProps {
  /** What is listed: "designs". */
  label: string
  query: string
  onQuery: (query: string) => void
  view: ListView
  onView: (view: ListView) => void
  /** Reads the list again; rejects when it can't. */
  onRefresh?: (() => unknown) | undefined
  busy?: boolean
  /** How many are shown. */
  count: number
}

/** Stands above each list of the studio. */
export function CreativeLibraryToolbar(props: CreativeLibraryToolbarProps) {
  const { label, query, onQuery, view, onView, onRefresh, busy = false, count } = props
  const action = useAction()
  const [refreshed, flash] = useFlash()
  const wanted = query.trim()
  const refresh = async () => {
    if (await action.run('refresh', () => onRefresh?.())) flash('List refreshed.')
  }
  return (
    <>
      <Toolbar className="qv-library-toolbar">
        <SearchField label={`Search ${label}`} value={query} onChange={onQuery} restMs={0} />
        <span
          role="status"
          // While somebody types, the kit says once what is left.
          aria-live={wanted && !refreshed ? 'off' : undefined}
          data-quiet={refreshed || wanted ? undefined : ''}
        >
          {refreshed ?? plural(count, 'match', 'matches') + (wanted && ` for “${wanted}”`)}
        </span>
        <ViewSwitch label={`${label} view`} view={view} onChange={onView} />
        {onRefresh && (
          <IconButton
            icon="refresh"
            label="Refresh"
            busy={action.busy}
            disabled={busy}
            onClick={() => void refresh()}
          />
        )}
      </Toolbar>
      <Failures action={action} />
    </>
  )
}
