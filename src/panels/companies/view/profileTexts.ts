import { formatMoney } from '../../../lib/money.ts'
import { formatCount } from '../../../lib/text.ts'
import { BUSINESS_WEEKDAYS, formatTime12h } from '../../../lib/time.ts'
import { amountIn, readHours, type Company, type CompanyService } from '../company.ts'

export const capitalized = (text: string) => text.replace(/^./, (first) => first.toUpperCase())

export interface CompanyFact {
  text: string
  /** It needs a line of its own. */
  isLong: boolean
}

const LONG = 48

/** What matters about the company at a glance. */
export function factsOf(company: Company): CompanyFact[] {
  const { founded, size, languages_spoken, accepted_payments, service_area } = company
  const facts: [string, string | 0 | null, boolean?][] = [
    ['🏢', founded && `Est. ${founded}`],
    ['👥', size && capitalized(size)],
    ['🌐', languages_spoken],
    ['💳', accepted_payments, true],
    ['📍', service_area, true],
  ]
  return facts.flatMap(([sign, value, isDetail = false]) =>
    value ? { text: `${sign} ${value}`, isLong: isDetail || value.length > LONG } : [],
  )
}

/** The price of a service where it has one to show: "$180.00/visit". */
export function servicePrice({
  price_type,
  price_min: min,
  price_max: max,
  unit,
}: Pick<CompanyService, 'price_type' | 'price_min' | 'price_max' | 'unit'>): string | null {
  const hasMin = amountIn(min) !== null
  const per = unit ? `/${unit}` : ''
  if (price_type === 'fixed' && hasMin) return `${formatMoney(min)}${per}`
  if (price_type === 'hourly' && hasMin) return `${formatMoney(min)}/hr`
  if (price_type === 'range' && hasMin && amountIn(max) !== null)
    return `$${formatCount(amountIn(min))}–$${formatCount(amountIn(max))}${per}`
  return null
}

/** The stored days with their hours; null for a closed one. */
export function hoursOf({
  business_hours,
}: Pick<Company, 'business_hours'>): { day: string; hours: string | null }[] {
  const stored = readHours(business_hours)
  return BUSINESS_WEEKDAYS.flatMap(({ key, label }) => {
    const day = stored[key]
    if (!day) return []
    const hours = `${formatTime12h(day.open)} – ${formatTime12h(day.close)}`
    return { day: label, hours: day.closed ? null : hours }
  })
}

/** The lines of an address; the usual country goes without saying. */
export function addressOf(company: Company): string[] {
  const { address1, address2, city, state, zip, country } = company
  if (!address1 && !city) return []
  const place = [city, state, zip].filter(Boolean).join(', ')
  return [address1, address2, place, country === 'United States' ? null : country].flatMap(
    (line) => line || [],
  )
}
