/*
 * Renders the line above a list of businesses, with figures that are derived from the given
 * results on each render. The sort order isn't local: the menu writes it to the state of the
 * search tab, and `BusinessRows` reads it from there to order its rows. The header itself
 * therefore never reorders `results`.
 */
import type { ReactNode, Ref } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { Select } from '../../../kit/ui/index.ts'
import { getAverageRating, SORTS, summarizeBusinessResults } from '../businesses.ts'
import type { Business } from '../records.ts'
import { useMarket, useSearchTabState } from '../useMarket.ts'
import { Rating } from './Rating.tsx'

/**
 * `start` goes before the key figures, and `children` between them and the sort menu.
 */
interface ResultsHeaderProps {
  ref?: Ref<HTMLDivElement> | undefined
  results: readonly Business[]
  isSaved?: boolean
  start?: ReactNode
  children?: ReactNode
}

/** Header of a list of businesses, with key figures and a menu to sort the list. */
export function BusinessResultsHeader({
  ref,
  results,
  isSaved = false,
  start,
  children,
}: ResultsHeaderProps) {
  const market = useMarket()
  const sort = useSearchTabState((searchTab) => searchTab.sort)
  // A falsy average leaves out the bullet and the "Avg" label too. `Rating` hides only itself, so
  // without that check the label could stand alone.
  const average = getAverageRating(results)
  const { countText, phoneCountText, sourceTexts } = summarizeBusinessResults(results)
  return (
    <div ref={ref} className="qv-market-results-head">
      {start}
      <p>
        {isSaved && (
          <span className="qv-market-source qv-market-more">
            <UiIcon name="save" /> Saved •
          </span>
        )}
        {countText} • {phoneCountText}
        <span className="qv-market-more">
          {sourceTexts.map((text) => ` • ${text}`)}
          {average && (
            <>
              {' • '}
              <span className="qv-market-average">
                Avg <Rating value={average} />
              </span>
            </>
          )}
        </span>
      </p>
      {children}
      <Select
        aria-label="Sort results"
        assistantFieldName="ts.sortBy"
        value={sort}
        onChange={(next) => market.changeCurrentSearchTab({ sort: next })}
        options={SORTS}
      />
    </div>
  )
}
