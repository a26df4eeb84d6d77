import { useEffect, useRef } from 'react'
import { Button } from '../../kit/ui/index.ts'
import { moveFocusTo } from './moveFocusTo.ts'
import { confirmReplace } from './results/Results.tsx'
import { SEARCH_TYPES } from './search/choices.ts'
import {
  areaOf,
  currentSlot,
  modeOf,
  shownListOf,
  slotNameOf,
  type MarketState,
  type SavedView,
} from './state.ts'
import { useMarket, useMarketPanel, useSlot } from './useMarket.ts'

const SAVED: Record<SavedView, string> = {
  leads: 'lead lists',
  competitors: 'competitor lists',
  reports: 'market reports',
  plans: 'business plans',
  areas: 'residential areas',
}

function titleOf(state: MarketState): string {
  const { area, scope, savedView, searchType } = state
  const { query } = currentSlot(state)
  if (area === 'my-research') return scope ? `Saved ${SAVED[savedView]}` : 'All saved research'
  if (area === 'market-report') return 'Understand a market'
  if (area === 'import') return 'Bring your list into Quorvin'
  const type = SEARCH_TYPES.find(({ value }) => value === searchType)
  if (type?.isOnlyForLeads) return type.title
  if (shownListOf(state) !== null) return query || 'Saved research list'
  if (area === 'competitors') return 'Understand your competitors'
  return type?.title ?? 'Find businesses'
}

function noteOf(state: MarketState): string {
  const { area, savedView, searchType } = state
  if (area === 'my-research' && savedView === 'areas') return 'Comparisons and your saved areas'
  if (area !== 'find-leads' && area !== 'competitors') return ''
  if (shownListOf(state) !== null)
    return 'Research options and saved Lead / Contact details are available on each business.'
  return SEARCH_TYPES.find(({ value }) => value === searchType)?.note ?? ''
}

/** Title of the current area, with buttons to switch between the search and saved research. */
export function Heading() {
  const title = useMarket(titleOf)
  const note = useMarket(noteOf)
  const place = useSlot((slot) => slot.place)
  const heading = useRef<HTMLHeadingElement>(null)
  const lastOpened = useRef(0)
  // Move the focus here when a list is opened, unless it was opened at one of its businesses. When
  // the user switches back to the list's tab, the focus stays on the tab.
  useEffect(() => {
    if (!place || place.token <= lastOpened.current) return
    lastOpened.current = place.token
    if (!place.resultId) moveFocusTo(heading.current)
  }, [place])
  return (
    <div className="qv-market-heading">
      <div>
        <h3 ref={heading} tabIndex={-1}>
          {title}
        </h3>
        {note && <p>{note}</p>}
      </div>
      <Switch />
    </div>
  )
}

/** Returns whether the search area that the user came from still has results. */
function hasResultsIn(state: MarketState): boolean {
  if (state.searchType === 'nearby') return state.nearby[modeOf(slotNameOf(state))].found !== null
  const { found, listId } = currentSlot(state)
  return state.searchType !== 'residential' && (found !== null || listId !== null)
}

function Switch() {
  const market = useMarketPanel()
  const area = useMarket(areaOf)
  const isSaved = useMarket((state) => state.area === 'my-research')
  const type = useMarket(({ searchType }) => searchType)
  const name = useMarket(slotNameOf)
  const hasResults = useMarket(hasResultsIn)
  if (area === 'market-report')
    return (
      <Button
        size="small"
        icon={isSaved ? 'add' : 'save'}
        onClick={() => (isSaved ? market.switchArea('market-report') : market.openSaved('reports'))}
      >
        {isSaved ? 'Create a report' : 'Saved reports'}
      </Button>
    )
  if (area !== 'find-leads' && area !== 'competitors') return null

  const begin = () => {
    if (isSaved && hasResults) return market.switchArea(area)
    if (type === 'nearby' || (type === 'residential' && area === 'find-leads'))
      return market.startNewSearch()
    if (isSaved) return market.switchArea(area)
    const { found, listId } = market.store.getState().slots[name]
    if (confirmReplace(found, listId)) market.clearSearch()
  }
  const saved = area === 'competitors' ? 'competitors' : type === 'residential' ? 'areas' : 'leads'
  return (
    <div className="qv-market-switch" role="group" aria-label="Research view">
      <Button size="small" icon="search" aria-pressed={!isSaved} onClick={begin}>
        {isSaved && hasResults ? 'Current results' : 'New search'}
      </Button>
      <Button
        size="small"
        icon="save"
        aria-pressed={isSaved}
        onClick={() => market.openSaved(saved)}
      >
        {type === 'nearby' ? 'Saved research' : 'Saved lists'}
      </Button>
    </div>
  )
}
