import { bindFields } from '../../../kit/data/index.ts'
import { Button, SearchField, SelectField, TextField } from '../../../kit/ui/index.ts'
import { hasActiveFilters, NO_FILTERS, type EntryFilters } from '../time.ts'

const SOURCES = [
  { value: '', label: 'All Sources' },
  { value: 'manual', label: 'Manual' },
  { value: 'timer', label: 'Timer' },
  { value: 'harvest', label: 'Harvest' },
]

interface FiltersProps {
  filters: EntryFilters
  onChange: (filters: EntryFilters) => void
  singleUser: boolean
}

export function TimeEntryFilterFields({ filters, onChange, singleUser }: FiltersProps) {
  const changeFilters = (part: Partial<EntryFilters>) => onChange({ ...filters, ...part })
  const hasFilters = hasActiveFilters(filters)
  const field = bindFields(filters, changeFilters)
  return (
    <div className="qv-time-filters">
      {!singleUser && (
        <SearchField
          label="Filter by worker"
          debounceMs={0}
          {...field('worker')}
          assistantFieldName="filterWorker"
        />
      )}
      <SearchField
        label="Filter by project"
        debounceMs={0}
        {...field('project')}
        assistantFieldName="filterProject"
      />
      <SelectField
        label="Source"
        options={SOURCES}
        {...field('source')}
        assistantFieldName="filterSource"
      />
      <TextField label="From date" type="date" {...field('from')} assistantFieldName="filterFrom" />
      <TextField label="To date" type="date" {...field('to')} assistantFieldName="filterTo" />
      {hasFilters && (
        <Button tone="quiet" size="small" onClick={() => onChange(NO_FILTERS)}>
          Clear filters
        </Button>
      )}
    </div>
  )
}
