import type { ReactNode } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { formatCityStateZip, toNumberOrZero, type BusinessEntry } from '../businesses.ts'
import type { Business } from '../records.ts'
import { useMarket, useSearchTabState } from '../useMarket.ts'
import { Rating } from './Rating.tsx'

/** Selects a business, for example to save it or to start a deep dive into it. */
export function BusinessCheckbox({ entry: { key, business } }: { entry: BusinessEntry }) {
  const market = useMarket()
  const isSelected = useSearchTabState(({ selectedKeys }) => selectedKeys.has(key))
  return (
    <input
      type="checkbox"
      aria-label={`Select ${business.name ?? 'business'}`}
      data-panel-field="isSelected"
      checked={isSelected}
      onChange={() => market.toggleSelected(key)}
    />
  )
}

/** Returns the title and the note of the row for a business. */
export const getBusinessRowContent = (business: Business) => ({
  title: business.name || 'Unnamed business',
  note: (
    <>
      <BusinessSourceIcon source={business.source} />
      {formatCityStateZip(business) || business.address}
    </>
  ),
})

function BusinessSourceIcon({ source }: { source: Business['source'] }) {
  if (source === 'web')
    return (
      <span className="qv-market-source" title="Found via web search">
        <UiIcon name="globe" />
      </span>
    )
  const isFromBoth = source === 'both'
  const isFromGooglePlaces = !source || source === 'google_places' || source === 'Google Places'
  if (!isFromGooglePlaces && !isFromBoth) return null
  return (
    <span className="qv-market-source" title={isFromBoth ? 'Google Places + Web' : 'Google Places'}>
      <UiIcon name="pin" />
      {isFromBoth && <UiIcon name="globe" />}
    </span>
  )
}

interface BusinessIconsProps {
  business: Business
  hasDeepDive?: boolean
  /**
   * Badges that show whether the business or its people are already saved as a lead or contacts.
   */
  children?: ReactNode
}

/**
 * Icons that show which contact details of a business are available, followed by its rating and how
 * reliable the data is.
 */
export function BusinessDataIcons({ business, hasDeepDive = false, children }: BusinessIconsProps) {
  const { phone, email, google_rating, enrichment_stage } = business
  // In the stage "places", the business was only found. Research adds the confidence score.
  const isResearched = enrichment_stage && enrichment_stage !== 'places'
  return (
    <span className="qv-market-signs">
      {children}
      {phone && <BusinessIcon icon="phone" label="Has a phone number" />}
      {email && <BusinessIcon icon="mail" label="Has an email address" />}
      {hasDeepDive && <BusinessIcon icon="search" label="Has a deep dive" />}
      <span className="qv-market-rating-column">
        <Rating value={google_rating} />
      </span>
      {isResearched && <ConfidenceScore score={toNumberOrZero(business.confidence_score)} />}
    </span>
  )
}

const BusinessIcon = ({ icon, label }: { icon: string; label: string }) => (
  <span role="img" aria-label={label} title={label}>
    <UiIcon name={icon} />
  </span>
)

const ConfidenceScore = ({ score }: { score: number }) => (
  <span
    className="qv-market-sureness"
    title="Confidence score"
    data-tone={score >= 0.8 ? 'success' : score >= 0.6 ? 'warning' : 'neutral'}
  >
    {Math.round(score * 100)}%
  </span>
)
