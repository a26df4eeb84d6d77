import { useState } from 'react'
import { bindFields } from '../../kit/data/index.ts'
import { Button, Select, Toolbar } from '../../kit/ui/index.ts'
import { text } from '../../lib/read.ts'
import { AUDIENCES, NO_FILTERS, type loadMemories, type MemoryFilters } from './memories.ts'

interface FilterFormProps {
  loadedPage: Awaited<ReturnType<typeof loadMemories>>
  appliedFilters: MemoryFilters
  /** True while `loadedPage` still belongs to the previous filters. */
  isOutdated: boolean
  onApply: (filters: MemoryFilters) => void
}

/**
 * Form with the filters for memories. They apply when the user submits the form. Until then,
 * responses don't replace what the user has selected.
 */
export function MemoryFilterForm({
  loadedPage,
  appliedFilters,
  isOutdated,
  onApply,
}: FilterFormProps) {
  const [edits, setEdits] = useState<Partial<MemoryFilters>>({})
  const responseFilters = Object.fromEntries(
    Object.entries(loadedPage.filters).map(([name, value]) => [name, text(value)]),
  )
  // Show what the user has selected, or else the filters that the service has applied. Until it has
  // responded, these are the ones that were sent.
  const filters = { ...appliedFilters, ...(!isOutdated && responseFilters), ...edits }
  const field = bindFields(filters, (changes) =>
    setEdits((current) => ({ ...current, ...changes })),
  )
  const keywordField = field('keyword')
  const applyFilters = (newFilters: MemoryFilters) => {
    setEdits({})
    onApply(newFilters)
  }
  // The selects can all have the name "value" for the assistant, which tells them apart by their
  // labels.
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault()
        applyFilters(filters)
      }}
    >
      <Toolbar>
        <Select
          aria-label="Owner"
          {...field('owner')}
          assistantFieldName="value"
          options={[
            { value: '', label: 'All Owners' },
            ...loadedPage.users.map(({ id, name }) => ({ value: String(id), label: name })),
          ]}
        />
        <Select
          aria-label="Audience"
          {...field('audience')}
          assistantFieldName="value"
          options={[
            { value: '', label: 'All Audiences' },
            ...AUDIENCES.map(({ value, label }) => ({
              value,
              label: value === 'private' ? 'Private (Owner)' : label,
            })),
          ]}
        />
        <Select
          aria-label="Tag"
          {...field('tag')}
          assistantFieldName="value"
          options={[
            { value: '', label: 'All Tags' },
            ...loadedPage.tags.map((tag) => ({
              value: tag,
              label: tag.charAt(0).toUpperCase() + tag.slice(1),
            })),
          ]}
        />
        <input
          type="search"
          className="qv-memory-keyword"
          aria-label="Search key or value"
          placeholder="Search key or value..."
          data-panel-field="filterKeyword"
          value={keywordField.value}
          onChange={({ target }) => keywordField.onChange(target.value)}
        />
        <Button type="submit">Filter</Button>
        {Object.values(filters).some(Boolean) && (
          <Button tone="quiet" icon="close" onClick={() => applyFilters(NO_FILTERS)}>
            Clear all filters
          </Button>
        )}
      </Toolbar>
    </form>
  )
}
