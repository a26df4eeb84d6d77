import { useState } from 'react'
import { Button, Select, Toolbar } from '../../../kit/ui/index.ts'
import { idempotentRequest } from '../client.ts'
import { readPeopleSearchResponse, summarizePeopleSearch } from './peopleSearch.ts'
import type { BusinessActions } from './useBusinessActions.ts'

/** Searches a business directory for more people who work at the business. */
export function BusinessPeopleSearch({ businessActions }: { businessActions: BusinessActions }) {
  const { business, runner } = businessActions
  const { busy } = runner
  const isSearching = runner.runningAction === 'search-people'
  const [peopleScope, setPeopleScope] = useState('staff')
  const [searchProgress, setSearchProgress] = useState(NOT_SEARCHED)
  const hasSearched = searchProgress.page > 0
  const searchPeople = (page: number) =>
    runner.run({ name: 'search-people', messageKey: 'search-people' }, async () => {
      const body = { page, decision_makers: peopleScope === 'decision' }
      const response = await idempotentRequest.create(`${businessActions.resultUrl}/people`, body, {
        read: readPeopleSearchResponse,
      })
      const hasMore = Boolean(response.has_more)
      setSearchProgress({ page: response.page ?? page, hasMore })
      const summary = summarizePeopleSearch(response)
      const nextPageHint = hasMore ? ' More results are available on the next page.' : ''
      const isReloaded = await businessActions.reload()
      if (isReloaded) runner.setAndAnnounceMessage('search-people', summary + nextPageHint)
      else runner.setMessage('search-people', `${summary} ${NOT_REFRESHED}`, { isError: true })
    })
  if (!business.website)
    return <small>A company website is needed to search its directory profiles.</small>
  return (
    <Toolbar>
      <Select
        aria-label="People scope"
        value={peopleScope}
        disabled={busy}
        onChange={(next) => {
          setPeopleScope(next)
          setSearchProgress(NOT_SEARCHED)
          runner.setMessage('search-people', null)
        }}
        options={[
          { value: 'staff', label: 'All staff' },
          { value: 'decision', label: 'Decision makers' },
        ]}
      />
      <Button
        size="small"
        icon="search"
        busy={isSearching}
        disabled={busy}
        onClick={() => void searchPeople(1)}
      >
        {isSearching
          ? 'Searching directory…'
          : hasSearched
            ? 'Search again'
            : 'Search for more people'}
      </Button>
      {searchProgress.hasMore && (
        <Button
          size="small"
          disabled={busy}
          onClick={() => void searchPeople(searchProgress.page + 1)}
        >
          Search next page
        </Button>
      )}
    </Toolbar>
  )
}

/** The pages start at 1. */
const NOT_SEARCHED = { page: 0, hasMore: false }

const NOT_REFRESHED =
  'The saved list could not refresh. Reopen this research list to see it; do not repeat the search just to refresh the screen.'
