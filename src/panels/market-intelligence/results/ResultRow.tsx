import { memo, type ReactNode } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { Row } from '../../../kit/ui/index.ts'
import { toNumber, formatTown, type Business, type Entry } from '../records.ts'
import { useMarketPanel, useSlotState } from '../useMarket.ts'
import { BusinessOverview } from './BusinessOverview.tsx'
import { Rating } from './Rating.tsx'

interface ResultRowProps {
  entry: Entry
  phone: boolean
}

/** A business in the search results. */
export const ResultRow = memo(function ResultRow({ entry, phone }: ResultRowProps) {
  const { key, business } = entry
  const market = useMarketPanel()
  const isOpen = useSlotState(({ openKey }) => openKey === key)
  return (
    <Row
      startContent={<BusinessCheckbox entry={entry} />}
      {...getRowTexts(business)}
      endContent={<BusinessIcons business={business} />}
      isExpandable
      onOpen={() => market.toggleExpanded(key)}
      below={isOpen && <BusinessOverview business={business} phone={phone} />}
    />
  )
})

export function BusinessCheckbox({ entry: { key, business } }: { entry: Entry }) {
  const market = useMarketPanel()
  const isSelected = useSlotState(({ selectedKeys }) => selectedKeys.has(key))
  return (
    <input
      type="checkbox"
      aria-label={`Select ${business.name ?? 'business'}`}
      data-panel-field="isSelected"
      checked={isSelected}
      onChange={() => market.toggle(key)}
    />
  )
}

export const getRowTexts = (business: Business) => ({
  title: business.name || 'Unnamed business',
  note: (
    <>
      <SourceIcon source={business.source} />
      {formatTown(business) || business.address}
    </>
  ),
})

function SourceIcon({ source }: { source: Business['source'] }) {
  const isFromGooglePlaces = !source || source === 'google_places' || source === 'Google Places'
  if (source === 'web')
    return (
      <span className="qv-market-source" title="Found via web search">
        <UiIcon name="globe" />
      </span>
    )
  if (source !== 'both' && !isFromGooglePlaces) return null
  return (
    <span
      className="qv-market-source"
      title={isFromGooglePlaces ? 'Google Places' : 'Google Places + Web'}
    >
      <UiIcon name="pin" />
      {!isFromGooglePlaces && <UiIcon name="globe" />}
    </span>
  )
}

interface BusinessIconsProps {
  business: Business
  hasDive?: boolean
  /** Badges for leads and contacts that were already created from this business. */
  children?: ReactNode
}

/** Icons for available contact details, the rating and the confidence in the data. */
export function BusinessIcons({ business, hasDive = false, children }: BusinessIconsProps) {
  const { phone, email, google_rating, enrichment_stage } = business
  const hasConfidence = enrichment_stage && enrichment_stage !== 'places'
  return (
    <span className="qv-market-signs">
      {children}
      {phone && <BusinessIcon icon="phone" label="Has a phone number" />}
      {email && <BusinessIcon icon="mail" label="Has an email address" />}
      {hasDive && <BusinessIcon icon="search" label="Has a deep dive" />}
      <Rating value={google_rating} />
      {hasConfidence && <Confidence score={toNumber(business.confidence_score)} />}
    </span>
  )
}

const BusinessIcon = ({ icon, label }: { icon: string; label: string }) => (
  <span role="img" aria-label={label} title={label}>
    <UiIcon name={icon} />
  </span>
)

const Confidence = ({ score }: { score: number }) => (
  <span
    className="qv-market-sureness"
    title="How sure the details are"
    data-tone={score >= 0.8 ? 'success' : score >= 0.6 ? 'warning' : 'neutral'}
  >
    {Math.round(score * 100)}%
  </span>
)
