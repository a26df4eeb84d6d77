import { useEffect, useRef } from 'react'
import { moveFocusIfInPanelOrLost } from './focusAndScroll.ts'
import { NewOrSavedResearchButtons } from './NewOrSavedResearchButtons.tsx'
import { SEARCH_TYPES } from './search/choices.ts'
import {
  getCurrentSearchTab,
  getVisibleSavedListId,
  type MarketState,
  type SavedResearchType,
} from './state.ts'
import { useMarketState, useSearchTabState } from './useMarket.ts'

/**
 * Heading of the market research panel: the title of the selected tab, with buttons to switch
 * between the search and the saved research.
 */
export function MarketHeading() {
  const title = useMarketState(getMarketPanelTitle)
  const note = useMarketState(getMarketPanelSubtitle)
  // The selected tab already shows this title, so only screen readers need it.
  const isTitleInTab = useMarketState(
    ({ view, savedResearchTab }) => view === 'my-research' && !savedResearchTab,
  )
  const heading = useFocusWhenListOpens()
  return (
    <div className={isTitleInTab ? 'qv-hidden-text' : 'qv-market-heading'}>
      <div>
        <h3 ref={heading} tabIndex={-1}>
          {title}
        </h3>
        {note && <p>{note}</p>}
      </div>
      <NewOrSavedResearchButtons />
    </div>
  )
}

/**
 * Returns a ref for the heading, which gets the focus when a saved list is opened. Two exceptions:
 * if the list was opened to show one of its businesses, and if the user only switches back to the
 * list's tab, where the focus stays on the tab.
 */
function useFocusWhenListOpens() {
  const openTarget = useSearchTabState((searchTab) => searchTab.openTarget)
  const heading = useRef<HTMLHeadingElement>(null)
  const lastHandledOpening = useRef(0)
  useEffect(() => {
    if (!openTarget || openTarget.openedAt <= lastHandledOpening.current) return
    lastHandledOpening.current = openTarget.openedAt
    if (!openTarget.resultId) moveFocusIfInPanelOrLost(heading.current)
  }, [openTarget])
  return heading
}

function getMarketPanelTitle(state: MarketState): string {
  const { view, savedResearchTab, savedResearchType, searchType } = state
  if (view === 'my-research')
    return savedResearchTab ? `Saved ${SAVED_LABELS[savedResearchType]}` : 'All saved research'
  if (view === 'market-report') return 'Understand a market'
  if (view === 'import') return 'Bring your list into Quorvin'

  // The other two views are the searches for leads and for competitors.
  const type = SEARCH_TYPES.find(({ value }) => value === searchType)
  if (type?.isOnlyForLeads) return type.title
  // While a list is open, `query` is the search with which it was created.
  if (getVisibleSavedListId(state) !== null)
    return getCurrentSearchTab(state).query || 'Saved research list'
  if (view === 'competitors') return 'Understand your competitors'
  return type?.title ?? 'Find businesses'
}

function getMarketPanelSubtitle(state: MarketState): string {
  const { view, searchType } = state
  if (view !== 'find-leads' && view !== 'competitors') return ''
  if (getVisibleSavedListId(state) !== null)
    return 'Research options and saved Lead / Contact details are available on each business.'
  return SEARCH_TYPES.find(({ value }) => value === searchType)?.note ?? ''
}

const SAVED_LABELS: Record<SavedResearchType, string> = {
  leads: 'lead lists',
  competitors: 'competitor lists',
  reports: 'market reports',
  plans: 'business plans',
  areas: 'residential areas',
}
