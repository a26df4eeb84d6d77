/*
 * Renders the search forms and the type select, and passes what the user enters to the actions of
 * `useMarket`. The inputs keep no state of their own: their values come from the market store, and
 * each change goes back to it. The text of the local search belongs to a search tab, while the
 * directory filters are stored once for the whole market state. The actions write results and
 * errors to the tab, where `BusinessResults` and `SearchTabError` pick them up.
 */
import {
  Button,
  ErrorNotices,
  Section,
  Select,
  SelectField,
  TextField,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { BusinessResults } from '../results/BusinessResults.tsx'
import { getSelectedTab } from '../state.ts'
import { useMarketState, useMarket, useSearchTabState } from '../useMarket.ts'
import { REVENUES, SEARCH_TYPES, SIZES } from './choices.ts'
import type { DirectoryFilters } from './directory.ts'
import { ReferralPartnerSearch } from './ReferralPartnerSearch.tsx'

/**
 * Content of the tabs "Find Leads" and "Competitors": the search form with its results, or the
 * opened list.
 */
export function BusinessSearch({ onAsk }: { onAsk: (text: string) => void }) {
  const type = useMarketState(({ searchType }) => searchType)
  // An opened list takes the place of the search form, including the type select. Errors stay
  // visible, because opening a list must not hide why a later action failed.
  const isList = useSearchTabState(({ listId }) => listId !== null)
  // The types 'nearby' and 'residential' have no form here. For them, this would only show the
  // type select above the results.
  return (
    <>
      {!isList && (
        <div className="qv-market-search">
          <BusinessSearchTypeSelect />
          {type === 'local' && <LocalBusinessSearch />}
          {type === 'b2b' && <BusinessDirectorySearch />}
          {type === 'referral' && <ReferralPartnerSearch onAsk={onAsk} />}
        </div>
      )}
      <SearchTabError />
      <BusinessResults />
    </>
  )
}

/** Shows why the last search, save or deep dive failed. */
function SearchTabError() {
  const market = useMarket()
  const error = useSearchTabState((searchTab) => searchTab.error)
  // The error is stored in the search tab, not in an action runner, so this passes an object with
  // the same two members. Dismissing the notice sets the error to null in the store; otherwise it
  // would stay until another action clears it.
  return (
    <ErrorNotices
      actionRunner={{ error, clearError: () => market.changeCurrentSearchTab({ error: null }) }}
    />
  )
}

export function BusinessSearchTypeSelect() {
  const market = useMarket()
  const type = useMarketState(({ searchType }) => searchType)
  // In the tab "Competitors", the filter below leaves out the types marked `isOnlyForLeads`. That
  // leaves 'nearby', 'local' and 'b2b' there, while "Find Leads" offers all five.
  const isForLeads = useMarketState((state) => getSelectedTab(state) === 'find-leads')
  return (
    <Select
      aria-label="Search type"
      className="qv-market-type"
      value={type}
      onChange={market.chooseSearchType}
      options={SEARCH_TYPES.filter(({ isOnlyForLeads }) => isForLeads || !isOnlyForLeads)}
    />
  )
}

function LocalBusinessSearch() {
  const market = useMarket()
  const isPhone = useIsPhone()
  const query = useSearchTabState((searchTab) => searchTab.query)
  const searching = useSearchTabState((searchTab) => searchTab.searching)
  return (
    <form
      className="qv-market-local"
      // Only clicking the button gets here. `onKeyDown` below handles Enter.
      onSubmit={(event) => {
        event.preventDefault()
        // A submission during a search is ignored here, even if the text has changed. Only Enter
        // can replace a running search.
        if (!searching) void market.search()
      }}
    >
      <input
        aria-label="Business name or category and location"
        data-panel-field="ts.query"
        placeholder={
          isPhone
            ? 'e.g. roofers in Grand Rapids'
            : "Search by name or category — e.g. 'Brackwater Haulage' or 'cleaning companies in Portland'"
        }
        value={query}
        onChange={({ target }) => market.changeCurrentSearchTab({ query: target.value })}
        // While a search is running, the button is disabled, so Enter wouldn't submit the form.
        // Handle Enter here, so that the user can already search for another text.
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return
          // Without this, Enter would also submit the form whenever the button is enabled, and
          // `search` would be called twice.
          event.preventDefault()
          // Holding the key down fires further events with `repeat` set, which must not start more
          // searches. Pressing Enter again with the same text is caught by `search` itself while
          // the first request is running. A different text starts a new search, and the earlier
          // response is then ignored.
          if (!event.repeat) void market.search()
        }}
      />
      <Button type="submit" tone="primary" icon="search" busy={searching} disabled={!query.trim()}>
        {searching ? 'Searching...' : 'Search'}
      </Button>
    </form>
  )
}

function BusinessDirectorySearch() {
  const market = useMarket()
  const filters = useMarketState(({ directory }) => directory)
  const searching = useSearchTabState((searchTab) => searchTab.searching)
  // Connects a field to the filter with the same name. A change contains just that filter, such as
  // { keywords: 'SaaS' }, so `changeDirectoryFilters` has to keep the others.
  const getFilterFieldProps = (name: keyof DirectoryFilters) => ({
    value: filters[name],
    onChange: (value: string) => market.changeDirectoryFilters({ [name]: value }),
  })
  return (
    <form
      className="qv-market-directory"
      onSubmit={(event) => {
        event.preventDefault()
        // Enter gets here too, because this form has no key handler. The button isn't disabled
        // when the filters are empty: `searchDirectory` then shows an error in the tab and sends
        // no request.
        if (!searching) void market.searchDirectory()
      }}
    >
      <TextField
        className="qv-field-wide"
        label="Company Name (optional — search for a specific company)"
        placeholder="e.g. Lanthorn Works LLC"
        assistantFieldName="b2bName"
        {...getFilterFieldProps('name')}
      />
      <TextField
        label="Industry / Keywords"
        placeholder="SaaS, fintech, marketing..."
        assistantFieldName="b2bKeywords"
        {...getFilterFieldProps('keywords')}
      />
      <TextField
        label="Location (optional)"
        placeholder="Portland, Oregon"
        assistantFieldName="b2bLocations"
        {...getFilterFieldProps('locations')}
      />
      <Section
        title="More filters"
        isCollapsedOnPhone
        hidesTitleFromAssistant
        className="qv-phone-disclosure"
      >
        <SelectField
          label="Company Size"
          assistantFieldName="b2bEmployeeRange"
          options={SIZES}
          {...getFilterFieldProps('employees')}
        />
        <SelectField
          label="Revenue"
          assistantFieldName="b2bRevenue"
          options={REVENUES}
          {...getFilterFieldProps('revenue')}
        />
        <TextField
          label="Technology"
          placeholder="WordPress, Shopify..."
          assistantFieldName="b2bTechnologies"
          {...getFilterFieldProps('technologies')}
        />
      </Section>
      <Button type="submit" tone="primary" icon="search" busy={searching}>
        {searching ? 'Searching Apollo...' : 'Search Companies'}
      </Button>
    </form>
  )
}
