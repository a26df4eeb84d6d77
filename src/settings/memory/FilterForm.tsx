/*
 * Lets the user combine filters by owner, audience, tag and keyword, and passes them on when the
 * form is submitted. The values shown are merged from three sources: the applied filters, those
 * reported in the response, and the user's unsubmitted choices. Submitting or clearing hands a
 * complete set to `onApply` and drops the local choices, so the form follows the caller again.
 */
import { useState } from 'react'
import { bindFields } from '../../kit/data/index.ts'
import { Button, Select, Toolbar } from '../../kit/ui/index.ts'
import { text } from '../../lib/read.ts'
import { AUDIENCES, NO_FILTERS, type loadMemories, type MemoryFilters } from './memories.ts'

interface FilterFormProps {
  answer: Awaited<ReturnType<typeof loadMemories>>
  applied: MemoryFilters
  /** The response still belongs to other filters. */
  isOutdated: boolean
  onApply: (filters: MemoryFilters) => void
}

/**
 * The filters only apply after submitting. What the user is selecting is kept when a response
 * arrives.
 */
export function FilterForm({ answer, applied, isOutdated, onApply }: FilterFormProps) {
  // Holds just the fields that the user has touched since the last submit. An absent field means
  // that the applied value is shown, while an empty string is a real choice, such as "All Owners".
  const [chosen, setChosen] = useState<Partial<MemoryFilters>>({})
  // The form controls work with strings, so each value from the response goes through `text`
  // first.
  const inForce = Object.fromEntries(
    Object.entries(answer.filters).map(([name, value]) => [name, text(value)]),
  )
  // Later spreads win. If "hr" is the applied tag, the response reports "policy" and the user has
  // chosen nothing, "policy" is shown. While the response is outdated, `false` is spread, which
  // adds nothing, and "hr" stays.
  const filters = { ...applied, ...(!isOutdated && inForce), ...chosen }
  const field = bindFields(filters, (part) => setChosen((others) => ({ ...others, ...part })))
  const keyword = field('keyword')
  // Clearing the choices matters: otherwise they would keep overriding the newly applied filters,
  // and "Clear all filters" would leave the old selection visible.
  const apply = (next: MemoryFilters) => {
    setChosen({})
    onApply(next)
  }
  return (
    <form
      onSubmit={(event) => {
        // Stops the browser from submitting the form itself, which would reload the page.
        event.preventDefault()
        apply(filters)
      }}
    >
      <Toolbar>
        <Select
          aria-label="Owner"
          {...field('owner')}
          field="value"
          options={[
            { value: '', label: 'All Owners' },
            ...answer.users.map(({ id, name }) => ({ value: String(id), label: name })),
          ]}
        />
        <Select
          aria-label="Audience"
          {...field('audience')}
          field="value"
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
          field="value"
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
          value={keyword.value}
          onChange={({ target }) => keyword.onChange(target.value)}
        />
        <Button type="submit">Filter</Button>
        {Object.values(filters).some(Boolean) && (
          <Button tone="quiet" icon="close" onClick={() => apply(NO_FILTERS)}>
            Clear all filters
          </Button>
        )}
      </Toolbar>
    </form>
  )
}
