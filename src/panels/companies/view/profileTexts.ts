import { formatMoney } from '../../../lib/money.ts'
import { formatCount } from '../../../lib/text.ts'
import { BUSINESS_WEEKDAYS, formatTime12h } from '../../../lib/time.ts'
import { capitalize, type Company, type CompanyService } from '../company.ts'
import { parseBusinessHours } from '../businessHours.ts'
import { parseAmount } from '../prices.ts'

export interface CompanyFact {
  text: string
  /** Whether the fact about the company is so long that it needs its own line. */
  isLong: boolean
}

const MAX_SHORT_LENGTH = 48

/** Returns key facts about a company, such as its size, for the top of its profile. */
export function getCompanyFacts(company: Company): CompanyFact[] {
  const { founded, size, languages_spoken, accepted_payments, service_area } = company
  const facts: { icon: string; value: string | 0 | null; isAlwaysLong?: boolean }[] = [
    { icon: '🏢', value: founded && `Est. ${founded}` },
    { icon: '👥', value: size && capitalize(size) },
    { icon: '🌐', value: languages_spoken },
    { icon: '💳', value: accepted_payments, isAlwaysLong: true },
    { icon: '📍', value: service_area, isAlwaysLong: true },
  ]
  return facts.flatMap(({ icon, value, isAlwaysLong = false }) => {
    if (!value) return []
    return { text: `${icon} ${value}`, isLong: isAlwaysLong || value.length > MAX_SHORT_LENGTH }
  })
}

/**
 * Returns the price of a company's service, such as "$180.00/visit". Null if there is none to show.
 */
export function formatServicePrice({
  price_type,
  price_min: min,
  price_max: max,
  unit,
}: Pick<CompanyService, 'price_type' | 'price_min' | 'price_max' | 'unit'>): string | null {
  const hasMin = parseAmount(min) !== null
  const unitSuffix = unit ? `/${unit}` : ''
  if (price_type === 'fixed' && hasMin) return `${formatMoney(min)}${unitSuffix}`
  if (price_type === 'hourly' && hasMin) return `${formatMoney(min)}/hr`
  if (price_type === 'range' && hasMin && parseAmount(max) !== null)
    return `$${formatCount(parseAmount(min))}–$${formatCount(parseAmount(max))}${unitSuffix}`
  return null
}

/**
 * Returns the company's opening hours for each weekday that has any stored. `hours` is null if the
 * company is closed on that day.
 */
export function getBusinessHours({
  business_hours,
}: Pick<Company, 'business_hours'>): { day: string; hours: string | null }[] {
  const stored = parseBusinessHours(business_hours)
  return BUSINESS_WEEKDAYS.flatMap(({ key, label }) => {
    const day = stored[key]
    if (!day) return []
    const hours = `${formatTime12h(day.open)} – ${formatTime12h(day.close)}`
    return { day: label, hours: day.closed ? null : hours }
  })
}

/** Returns the lines of a company's address. "United States" is omitted. */
export function getCompanyAddressLines(company: Company): string[] {
  const { address1, address2, city, state, zip, country } = company
  if (!address1 && !city) return []
  const place = [city, state, zip].filter(Boolean).join(', ')
  return [address1, address2, place, country === 'United States' ? null : country].flatMap(
    (line) => line || [],
  )
}
