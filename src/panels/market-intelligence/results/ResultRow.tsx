/*
 * Renders one search result as a row whose expanded state lives in the search tab, not in the row.
 * Opening the row reports its key to the market object, and the row then compares the stored key
 * with its own.
 */
import { memo } from 'react'
import { Row } from '../../../kit/ui/index.ts'
import type { BusinessEntry } from '../businesses.ts'
import { useMarket, useSearchTabState } from '../useMarket.ts'
import { BusinessOverview } from './BusinessOverview.tsx'
import { BusinessCheckbox, BusinessDataIcons, getBusinessRowContent } from './businessRowParts.tsx'

/**
 * `memo` compares these props by identity, so `entry` must remain the same object for a render to
 * be skipped.
 */
interface ResultRowProps {
  entry: BusinessEntry
  isPhone: boolean
}

/** Row for a business in the search results. It expands to show details. */
export const ResultRow = memo(function ResultRow({ entry, isPhone }: ResultRowProps) {
  const { key, business } = entry
  const market = useMarket()
  // The tab stores a single expanded key, so expanding one business collapses the previous one.
  const isExpanded = useSearchTabState(({ expandedKey }) => expandedKey === key)
  return (
    <Row
      startContent={<BusinessCheckbox entry={entry} />}
      {...getBusinessRowContent(business)}
      endContent={<BusinessDataIcons business={business} />}
      isExpandable
      onOpen={() => market.toggleExpanded(key)}
      below={isExpanded && <BusinessOverview business={business} isPhone={isPhone} />}
    />
  )
})
