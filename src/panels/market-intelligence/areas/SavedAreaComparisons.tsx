/*
 * Shows the saved comparisons page by page, with their service, places, date and number of saved
 * areas. Choosing a row passes its id to the market, which opens the comparison. Further pages
 * load at the end of the list.
 */
import { formatDate } from '../../../lib/time.ts'
import { House } from 'lucide-react'
import { usePagedList } from '../../../kit/data/index.ts'
import { HintText, List, LoadMoreAtListEnd, ListOrStatus, Row } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { useMarketState, useMarket } from '../useMarket.ts'
import { loadSavedAreaComparisons } from './areas.ts'

/**
 * Only statuses with a special text are listed. Others, such as "queued" and "running", fall back
 * to "In progress" in the row, and so would a status that is added to the service later.
 */
const STATES: Record<string, string> = {
  complete: 'View comparison',
  partial: 'View available results',
  needs_attention: 'Needs attention',
}

/** Lists the saved comparisons of residential areas. */
export function SavedAreaComparisons() {
  const market = useMarket()
  const companyId = useMarketState((state) => state.companyId)
  // The company id is part of the key as well as of the request, so the lists of two companies are
  // kept apart. It can be null.
  const list = usePagedList(
    ['market areas', companyId],
    (page) => loadSavedAreaComparisons(companyId, page),
    { reloadOnPageReturn: true },
  )
  return (
    <>
      <HintText>Comparisons and your saved areas</HintText>
      <ListOrStatus
        loadState={list}
        count={list.data?.items.length}
        empty={{
          icon: <House aria-hidden="true" />,
          title: 'Your next service area starts here',
          text: 'Run a residential-area search, then save the ZIP areas you want to explore. Your comparisons stay here.',
        }}
      >
        <List aria-label="Residential areas">
          {list.items.map(({ id, status, input, saved_zips, created_at }) => (
            <Row
              key={id}
              title={input.service}
              note={`${input.locations.join(' · ')} · ${formatDate(created_at)} · ${formatCountWithNoun(saved_zips.length, 'saved area')}`}
              endContent={STATES[status] ?? 'In progress'}
              onOpen={() => market.openAreaComparison(id)}
            />
          ))}
        </List>
        <LoadMoreAtListEnd list={list} />
      </ListOrStatus>
    </>
  )
}
