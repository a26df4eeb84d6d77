import { useState, type Ref } from 'react'
import { Button, SearchField, TextField, Toolbar } from '../../../kit/ui/index.ts'
import {
  hasDateRangeFields,
  hasSearchField,
  PRACTICES,
  VIEW_LABELS,
  type Lookup,
  type PracticeProvider,
} from './practice.ts'

interface LookupFormProps {
  /** The panel's refresh button submits the form through this ref. */
  ref: Ref<HTMLFormElement>
  provider: PracticeProvider
  view: string
  dates: { start_date: string; end_date: string }
  onDatesChange: (dates: LookupFormProps['dates']) => void
  isLoading: boolean
  isConnected: boolean
  onLookUp: (lookup: Lookup) => void
}

/**
 * Search form for clients or patients. It keeps the search text in its own state, so that typing
 * doesn't re-render the list of results.
 */
export function PracticeRecordSearchForm(props: LookupFormProps) {
  const { provider, view, dates, onDatesChange, isLoading, isConnected, onLookUp } = props
  const [searchText, setSearchText] = useState('')
  const isPatient = view === 'patients'
  return (
    <form
      ref={props.ref}
      className="qv-workspace-lookup"
      onSubmit={(event) => {
        event.preventDefault()
        if (isConnected && !isLoading)
          onLookUp({ view, q: searchText, ...(hasDateRangeFields(view) && dates) })
      }}
    >
      <Toolbar className="qv-workspace-toolbar">
        {hasSearchField(view) && (
          <SearchField
            label={isPatient ? 'Find a patient' : 'Search checked window'}
            placeholder={
              isPatient ? 'Patient name or identifier…' : PRACTICES[provider].placeholder
            }
            maxLength={160}
            debounceMs={0}
            submitsForm
            value={searchText}
            onChange={setSearchText}
          />
        )}
        {hasDateRangeFields(view) && (
          <span className="qv-workspace-dates">
            <TextField
              label="From"
              type="date"
              value={dates.start_date}
              onChange={(start_date) => onDatesChange({ ...dates, start_date })}
            />
            <TextField
              label="To"
              type="date"
              value={dates.end_date}
              onChange={(end_date) => onDatesChange({ ...dates, end_date })}
            />
          </span>
        )}
        <Button type="submit" tone="primary" busy={isLoading} disabled={!isConnected}>
          Load {VIEW_LABELS[view]}
        </Button>
      </Toolbar>
    </form>
  )
}
