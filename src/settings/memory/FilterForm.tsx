import { useState } from 'react'
import { Button, Select, Toolbar } from '../../kit/ui/index.ts'
import { AUDIENCES, NO_FILTERS, type loadMemories, type MemoryFilters } from './memories.ts'

interface FilterFormProps {
  answer: Awaited<ReturnType<typeof loadMemories>>
  applied: MemoryFilters
  /** The answer is still that to other filters. */
  isOutdated: boolean
  onApply: (filters: MemoryFilters) => void
}

/** The filters count when they are sent. What somebody is choosing stays through every answer. */
export function FilterForm({ answer, applied, isOutdated, onApply }: FilterFormProps) {
  const [chosen, setChosen] = useState<Partial<MemoryFilters>>({})
  const inForce = Object.fromEntries(
    Object.entries(answer.filters).map(([name, value]) => [name, String(value ?? '')]),
  )
  const filters = { ...applied, ...(!isOutdated && inForce), ...chosen }
  const choose = (name: keyof MemoryFilters) => (value: string) =>
    setChosen((others) => ({ ...others, [name]: value }))
  const apply = (next: MemoryFilters) => {
    setChosen({})
    onApply(next)
  }
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault()
        apply(filters)
      }}
    >
      <Toolbar>
        <Select
          aria-label="Owner"
          field="value"
          value={filters.owner}
          onChange={choose('owner')}
          options={[
            { value: '', label: 'All Owners' },
            ...answer.users.map(({ id, name }) => ({ value: String(id), label: name })),
          ]}
        />
        <Select
          aria-label="Audience"
          field="value"
          value={filters.audience}
          onChange={choose('audience')}
          options={[{ value: '', label: 'All Audiences' }, ...AUDIENCES]}
        />
        <Select
          aria-label="Tag"
          field="value"
          value={filters.tag}
          onChange={choose('tag')}
          options={[
            { value: '', label: 'All Tags' },
            ...answer.tags.map((tag) => ({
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
          value={filters.keyword}
          onChange={({ target }) => choose('keyword')(target.value)}
        />
        <Button type="submit" size="small">
          Filter
        </Button>
        {Object.values(filters).some(Boolean) && (
          <Button tone="quiet" size="small" icon="close" onClick={() => apply(NO_FILTERS)}>
            Clear all filters
          </Button>
        )}
      </Toolbar>
    </form>
  )
}
