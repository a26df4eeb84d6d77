import { useMemo, useState } from 'react'
import { NO_FILTERS, filterAndSortRecords, type Filters } from './filterAndSortRecords.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

/**
 * Returns the records of the open view that match the filters, in the selected order. Opening
 * another view resets the filters, but not the sort order, so the panel passes that one.
 */
export function useFilteredRecords(
  config: WorkspaceConfig,
  { view: { snapshot }, details }: Workspace,
  sort: Filters['sort'],
) {
  const [selectedFilters, setSelectedFilters] = useState<Omit<Filters, 'sort'>>(NO_FILTERS)
  const filters = useMemo(() => ({ ...selectedFilters, sort }), [selectedFilters, sort])
  const matchingRecords = useMemo(
    () => snapshot && filterAndSortRecords(snapshot.records, filters, config),
    [snapshot, filters, config],
  )
  const recordsWithDetails = useMemo(
    () =>
      // Keep the record's ID from the list. In the details, the ID can be a number instead of a
      // string or vice versa, and the expanded record would collapse.
      matchingRecords?.map((record) => ({ ...record, ...details[record.id], id: record.id })),
    [matchingRecords, details],
  )
  return {
    filters,
    changeFilters: (changes: Partial<typeof selectedFilters>) =>
      setSelectedFilters((current) => ({ ...current, ...changes })),
    clearFilters: () => setSelectedFilters(NO_FILTERS),
    /** Includes the details that have been loaded. Undefined until the view has loaded. */
    matchingRecords: recordsWithDetails,
  }
}
