/*
 * Renders a card for each deep dive and marks the one that belongs to the expanded business, so
 * that this card scrolls into view. The expanded business is known only by its entry key in the
 * search tab's state, so it takes two lookups to get from there to a deep dive.
 */
import { Button } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { BusinessEntry } from '../businesses.ts'
import type { DeepDive } from '../records.ts'
import { useMarket, useSearchTabState } from '../useMarket.ts'
import { DeepDiveCard } from './DeepDiveCard.tsx'
import { findDeepDiveForBusiness } from './deepDives.ts'

interface DeepDiveListProps {
  entries: readonly BusinessEntry[]
  deepDives: readonly DeepDive[]
  isPhone: boolean
}

/** Shows all deep dives of a list, and scrolls to that of the expanded business. */
export function DeepDiveList({ entries, deepDives, isPhone }: DeepDiveListProps) {
  const market = useMarket()
  const expandedKey = useSearchTabState((searchTab) => searchTab.expandedKey)
  const expandedEntry = entries.find(({ key }) => key === expandedKey)
  // Stays `undefined` if no entry is expanded or the key isn't among `entries`. No deep dive
  // equals `undefined`, so then no card scrolls.
  const deepDiveOfExpandedBusiness =
    expandedEntry && findDeepDiveForBusiness(deepDives, expandedEntry.business.id)
  return (
    <>
      <p className="qv-market-links">
        <Button
          tone="quiet"
          size="small"
          icon="back"
          onClick={() => market.changeCurrentSearchTab({ showsDeepDives: false })}
        >
          Back to results list
        </Button>
        {formatCountWithNoun(deepDives.length, 'business', 'businesses')} analyzed
      </p>
      {deepDives.map((deepDive) => (
        <DeepDiveCard
          key={deepDive.id}
          deepDive={deepDive}
          isPhone={isPhone}
          shouldScrollIntoView={deepDive === deepDiveOfExpandedBusiness}
        />
      ))}
    </>
  )
}
