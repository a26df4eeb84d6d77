import { useState, type FormEvent } from 'react'
import { useActionRunner, useStore } from '../../../kit/data/index.ts'
import { Button, ActionError } from '../../../kit/ui/index.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { useHome } from '../../useHome.ts'
import { useDashboardSection, useDashboardSelector } from '../useDashboardSection.ts'
import { useViewStore } from '../createDashboardViewStore.ts'
import { CardContent, ModuleCard } from './ModuleCard.tsx'
import { ModuleNote, LineGroups, ModuleLines, Tiles } from './moduleParts.tsx'
import { searchContactsAndStaff } from './searchContactsAndStaff.ts'
import { selectContactsCard, selectMarketCard } from './selectors/business.ts'

export function ContactsCard() {
  const { tiles = [], ...card } = useDashboardSelector(selectContactsCard)
  return (
    <ModuleCard {...card}>
      <Tiles tiles={tiles} />
      <ContactSearch />
      <CardContent {...card} />
    </ModuleCard>
  )
}

/** Search for saved contacts and staff. Shows only as many results as fit into the card. */
function ContactSearch() {
  const { host } = useHome()
  const { can_search_staff: canSearchStaff } = useDashboardSection('contacts_crm')
  const view = useViewStore()
  const { query, results } = useStore(view, ({ peopleSearch }) => peopleSearch)
  const { runAlways, busy, error, clearError } = useActionRunner()
  const searchText = query.trim()
  const [searchRequests] = useState(createLatestRequestTracker)
  const searchContactsAndShowResults = () => {
    clearError()
    // Search even if another search is still running. Only the results of the latest one are shown.
    void runAlways('search', async () => {
      const isNewest = searchRequests.start()
      try {
        const newResults = await searchContactsAndStaff(searchText, canSearchStaff)
        if (isNewest()) view.changePeopleSearch({ results: newResults })
      } catch (failure) {
        if (!isNewest()) return
        view.changePeopleSearch({ results: null })
        throw failure
      }
    })
  }
  return (
    <>
      <ModuleSearchForm
        label={canSearchStaff ? 'Find a contact or staff member' : 'Find a contact'}
        buttonLabel="Search"
        value={query}
        onChange={(next) => view.changePeopleSearch({ query: next })}
        busy={busy}
        onSearch={searchContactsAndShowResults}
      />
      <ActionError>{error}</ActionError>
      <p role="status" className="qv-hidden-text">
        {results && !busy && `${results.length || 'No one'} found.`}
      </p>
      {results && results.length > 0 && <ModuleLines lines={results} />}
      {results?.length === 0 && !busy && <ModuleNote>No matches found.</ModuleNote>}
      {searchText && (
        <Button
          size="small"
          tone="quiet"
          onClick={() =>
            host.prefill(
              `Search the web for current public contact and lead information about ${searchText}.`,
            )
          }
        >
          Search beyond saved contacts with Quorvin
        </Button>
      )}
    </>
  )
}

export function MarketIntelligenceCard() {
  const card = useDashboardSelector(selectMarketCard)
  return (
    <ModuleCard {...card}>
      <MarketSearch />
      <LineGroups groups={card.groups ?? []} />
      <CardContent empty={card.empty} />
    </ModuleCard>
  )
}

/** Opens Market Intelligence with the entered text. The user starts the search there. */
function MarketSearch() {
  const { host } = useHome()
  const view = useViewStore()
  const query = useStore(view, ({ marketQuery }) => marketQuery)
  return (
    <ModuleSearchForm
      label="Research a company or market"
      buttonLabel="Research"
      value={query}
      onChange={(marketQuery) => view.change({ marketQuery })}
      onSearch={() => host.linkTo('marketIntelSearch', undefined, query.trim())?.()}
    />
  )
}

interface ModuleSearchFormProps {
  label: string
  buttonLabel: string
  value: string
  onChange: (value: string) => void
  onSearch: () => void
  busy?: boolean
}

/** Search form that can't be submitted without text. */
function ModuleSearchForm({
  label,
  buttonLabel,
  value,
  onChange,
  onSearch,
  busy,
}: ModuleSearchFormProps) {
  const isEmpty = value.trim() === ''
  const handleSubmit = (event: FormEvent) => {
    event.preventDefault()
    if (!isEmpty) onSearch()
  }
  return (
    <form className="qv-module-search" role="search" onSubmit={handleSubmit}>
      <input
        type="search"
        aria-label={label}
        placeholder={label}
        data-panel-field="query"
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      <Button type="submit" size="small" busy={busy} disabled={isEmpty}>
        {buttonLabel}
      </Button>
    </form>
  )
}
