/*
 * Chooses between an opened list, the results of a search, a loading skeleton and an introduction,
 * in that order of precedence. Results are keyed once, and the keyed entries supply both the save
 * bar and the rows. The slot holds the state that these components share, and user actions go
 * through the market panel object. A separate check lets callers ask the user before a new search
 * replaces results that aren't in a list.
 */
import { useMemo, useState } from 'react'
import {
  Button,
  confirmAction,
  EmptyState,
  Section,
  SelectionBar,
  Skeleton,
  ToolWelcome,
  useIsPhone,
  useTellNews,
} from '../../../kit/ui/index.ts'
import { COMPETITORS_WELCOME, LEADS_WELCOME } from '../intro.ts'
import { plural } from '../../../lib/text.ts'
import { scrollToResults } from '../moveFocusTo.ts'
import { withKeys, type Entry } from '../records.ts'
import type { Found } from '../search/slot.ts'
import { slotNameOf } from '../state.ts'
import { useMarket, useMarketPanel, useSlot } from '../useMarket.ts'
import { ResultRow } from './ResultRow.tsx'
import { ResultsHead, Rows } from './Rows.tsx'
import { SavedResults } from './SavedResults.tsx'
import { useTicks } from './useTicks.ts'

/** Shows the search results, or the opened list. */
export function Results() {
  const listId = useSlot((slot) => slot.listId)
  const found = useSlot((slot) => slot.found)
  const searching = useSlot((slot) => slot.searching)
  // Don't scroll to results that were there before this component was mounted.
  const [known] = useState(found?.token)
  // Null means that there is no search result at all, while an empty array means that a search
  // found nothing. Only the second leads to a message below.
  const results = found?.results ?? null
  useTellNews(results, listId === null && results && countOf(results))
  // An opened list hides search results even if `found` is still set. The key gives each list a
  // fresh component.
  if (listId !== null) return <SavedResults key={listId} listId={listId} />
  if (found) return <FoundResults found={found} isNew={found.token !== known} />
  return searching ? <Skeleton label="Searching…" /> : <HowItWorks />
}

/**
 * Needs only the number of results, so it works for an empty array too.
 */
const countOf = ({ length }: Found['results']) =>
  `${plural(length, 'business', 'businesses')} found.`

function FoundResults({ found, isNew }: { found: Found; isNew: boolean }) {
  const market = useMarketPanel()
  const phone = useIsPhone()
  const searching = useSlot((slot) => slot.searching)
  // Changes of `searching` render this component again. The memo keeps the same entries then, so
  // work that depends on their identity needn't be repeated.
  const entries = useMemo(() => withKeys(found.results), [found.results])
  // Used as a ref on whichever element comes first, the empty state or the header. Both have the
  // token as their key, so a new token mounts a new element and the ref is called again.
  const comesIntoView = isNew ? scrollToResults : undefined
  if (entries.length === 0)
    return (
      <div key={found.token} ref={comesIntoView}>
        <EmptyState icon="search" title="No businesses found. Try a different search." />
      </div>
    )
  return (
    <>
      <ResultsHead key={found.token} ref={comesIntoView} results={found.results} />
      <SaveBar entries={entries} />
      <Rows
        entries={entries}
        subject={found.label}
        draw={(entry) => <ResultRow key={entry.key} entry={entry} phone={phone} />}
      />
      {found.hasMore && (
        <Button busy={searching} onClick={() => void market.showMore()}>
          Load More ({entries.length} of {found.total})
        </Button>
      )}
    </>
  )
}

/**
 * `all` holds the key of each loaded entry, while the number on the button counts only the ticked
 * ones. With 40 entries and 3 ticks, `all` has 40 keys and the label ends in (3).
 */
function SaveBar({ entries }: { entries: readonly Entry[] }) {
  const market = useMarketPanel()
  const ticks = useTicks()
  const saving = useSlot((slot) => slot.saving)
  return (
    <SelectionBar
      className="qv-market-save-bar"
      selection={ticks}
      all={entries.map(({ key }) => key)}
    >
      <Button
        tone="primary"
        size="small"
        icon="save"
        busy={saving}
        onClick={() => void market.save()}
      >
        {saving ? 'Saving...' : `Save list & research (${ticks.ids.length})`}
      </Button>
    </SelectionBar>
  )
}

function HowItWorks() {
  // Only 'competitors' has its own text here. Other names fall back to the one for leads.
  const name = useMarket(slotNameOf)
  return (
    <Section title="How research works" bare named={false} className="qv-phone-disclosure">
      <ToolWelcome content={name === 'competitors' ? COMPETITORS_WELCOME : LEADS_WELCOME} />
    </Section>
  )
}

/** Returns whether the results can be replaced by a new search. Asks if they aren't saved. */
export const confirmReplace = (found: Found | null, listId: number | null): boolean =>
  !found?.results.length ||
  listId !== null ||
  confirmAction('Start a new search? Unsaved results will be replaced.')
