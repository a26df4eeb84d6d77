import { bindFields } from '../../../kit/data/index.ts'
import { SlidersHorizontal } from 'lucide-react'
import { useState } from 'react'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import type { RequestView } from '../../../kit/panels/index.ts'
import {
  CheckboxField,
  Chip,
  Chips,
  IconButton,
  SearchField,
  Select,
  Toolbar,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { isRequestTypeView, type RequestFilters, type SortKey } from '../requests.ts'

interface RequestToolsProps {
  view: RequestView
  filters: RequestFilters
  onChange: (change: Partial<RequestFilters>) => void
}

const SORTS: { value: SortKey; label: string }[] = [
  { value: 'date', label: 'Date' },
  { value: 'name', label: 'Name' },
  { value: 'phone', label: 'Phone' },
  { value: 'email', label: 'Email' },
  { value: 'type', label: 'Type' },
  { value: 'priority', label: 'Priority' },
]

const STATUSES = [
  { value: 'open', label: 'Open' },
  { value: 'resolved', label: 'Resolved' },
  { value: 'all', label: 'All' },
] as const

/** Searches, sorts and filters the requests or callers of a view. */
export function RequestSearchAndFilters(props: RequestToolsProps) {
  const { view, filters, onChange } = props
  const isPhone = useIsPhone()
  const [isExpanded, setExpanded] = useState(false)
  // Keep the filters visible while "Urgent only" hides requests.
  const shouldStayOpen = filters.urgent && view !== 'unknown_callers'
  const isOpen = isExpanded || shouldStayOpen
  const searchField = (
    <SearchField
      label="Search service requests"
      placeholder="Name, email or phone"
      maxLength={160}
      // Don't delay the search for unknown callers. All of them are already loaded, so it sends no
      // requests.
      debounceMs={view === 'unknown_callers' ? 0 : 250}
      value={filters.search}
      onChange={(text) => onChange({ search: text })}
    />
  )
  if (!isPhone)
    return (
      <Toolbar className="qv-service-list-tools">
        {searchField}
        <RequestFilterFields {...props} />
      </Toolbar>
    )
  return (
    <div>
      <Toolbar>
        {searchField}
        <IconButton
          icon={<SlidersHorizontal aria-hidden="true" />}
          label="Sort and filter"
          aria-expanded={isOpen}
          disabled={shouldStayOpen}
          onClick={() => setExpanded(!isExpanded)}
        />
      </Toolbar>
      <AnimatedCollapse open={isOpen}>
        <Toolbar className="qv-service-list-tools">
          <RequestFilterFields {...props} />
        </Toolbar>
      </AnimatedCollapse>
    </div>
  )
}

function RequestFilterFields({ view, filters, onChange }: RequestToolsProps) {
  const { sort, status } = filters
  const isByDate = sort === 'date'
  const field = bindFields(filters, onChange)
  return (
    <>
      <Select
        aria-label="Sort by"
        assistantFieldName="sort"
        value={sort}
        options={SORTS}
        onChange={(key) => onChange({ sort: key, direction: key === 'date' ? 'desc' : 'asc' })}
      />
      <Select
        aria-label="Sort order"
        {...field('direction')}
        options={[
          { value: 'desc', label: isByDate ? 'Newest first' : 'Descending' },
          { value: 'asc', label: isByDate ? 'Oldest first' : 'Ascending' },
        ]}
      />
      {isRequestTypeView(view) && (
        <Chips role="group" aria-label="Status">
          {STATUSES.map(({ value, label }) => (
            <Chip
              key={value}
              label={label}
              pressed={status === value}
              onClick={() => onChange({ status: value })}
            />
          ))}
        </Chips>
      )}
      {view !== 'unknown_callers' && <CheckboxField label="Urgent only" {...field('urgent')} />}
    </>
  )
}
