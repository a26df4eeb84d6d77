/*
 * Draws the toolbar of a record list from the current filters and sends every edit back to its
 * parent, so it keeps no state and filters nothing itself. The config and the current view decide
 * which optional controls appear, such as the view menu, the due chips and the create button.
 * Filter edits go through `onChange`, while the sort order has its own callback. The view menu and
 * the create button are disabled while an action is busy, but searching, filtering and sorting
 * stay possible.
 */
import { bindFields } from '../../../kit/data/index.ts'
import { Button, Chip, SearchField, Select, Toolbar } from '../../../kit/ui/index.ts'
import type { ActionForm } from './actionForm.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'
import { getFilterOptions, type Filters } from './filterAndSortRecords.ts'
import { LocationBar } from './LocationBar.tsx'
import type { Workspace } from './useIntegrationWorkspace.ts'

interface FilterToolbarProps {
  config: WorkspaceConfig
  workspace: Workspace
  filters: Filters
  /**
   * Receives only the filters that changed, for example `{ due: 'due' }`, so the parent has to
   * merge them into the current ones. The type leaves out the sort order because that goes through
   * `onSort`.
   */
  onChange: (filters: Partial<Omit<Filters, 'sort'>>) => void
  /** Changes the sort order, which is kept when the user opens another view. */
  onSort: (sort: Filters['sort']) => void
  /** Number of records that match the filters. Undefined while the first records are loading. */
  count: number | undefined
  onOpenForm: (form: ActionForm) => void
}

/** Opens another view, and searches, filters, and sorts the records of this one. */
export function RecordFilterToolbar(props: FilterToolbarProps) {
  const { config, workspace, filters, onChange, onSort, count, onOpenForm } = props
  const { view, action } = workspace
  const { search, groupFilter, hasDueFilter } = config
  // Without a snapshot this is an empty list, so the group options can be computed on each render.
  const records = view.snapshot?.records ?? []
  // The config may lack this method, or the method may return nothing for a view. The menu is then
  // left out, and the same goes for the create form.
  const viewMenu = config.getViewMenu?.(view)
  const createForm = config.getCreateForm?.(view)
  // Uses the snapshot's records rather than the filtered ones, so choosing a group doesn't remove
  // the other groups from the menu.
  const groups = getFilterOptions(records, groupFilter)
  const field = bindFields(filters, onChange)
  return (
    <Toolbar className="qv-workspace-toolbar">
      <LocationBar config={config} workspace={workspace} />
      <SearchField
        label={search.label}
        placeholder={search.placeholder}
        {...field('query')}
        assistantFieldName="search"
      />
      <div className="qv-workspace-filters">
        {/* Services without locations have this menu instead of the `LocationBar`. */}
        {viewMenu && (
          <Select
            aria-label={viewMenu.label}
            value={view.id}
            disabled={action.busy}
            options={viewMenu.options.map(({ id, label }) => ({ value: id, label }))}
            onChange={workspace.switchView}
          />
        )}
        {groupFilter && groups.length > 0 && (
          <Select
            aria-label={groupFilter.label}
            {...field('group')}
            options={[
              { value: '', label: groupFilter.allLabel },
              ...groups.map((value) => ({ value, label: value })),
            ]}
          />
        )}
        {hasDueFilter && (
          <span className="qv-workspace-due" role="group" aria-label="Filter records">
            {(['all', 'due'] as const).map((due) => (
              <Chip
                key={due}
                label={due === 'all' ? 'All' : 'Due soon'}
                pressed={filters.due === due}
                onClick={() => onChange({ due })}
              />
            ))}
          </span>
        )}
        <Select
          aria-label="Sort records"
          assistantFieldName="sort"
          value={filters.sort}
          options={[
            { value: 'updated', label: 'Last updated' },
            { value: 'name', label: 'Name' },
          ]}
          onChange={onSort}
        />
        <span className="qv-workspace-count" data-awaited={count === undefined || undefined}>
          {count ?? 0} shown
        </span>
      </div>
      {createForm && (
        <Button
          tone="primary"
          icon="add"
          className="qv-workspace-way"
          aria-label={createForm.label}
          disabled={action.busy}
          onClick={() => onOpenForm(createForm)}
        >
          <span>{createForm.label}</span>
        </Button>
      )}
    </Toolbar>
  )
}
