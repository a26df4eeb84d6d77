import { findBusinessKinds, getSearchWords } from './nearby.ts'
import type { Business } from './records.ts'
import { BUSINESSES, getCompanyDetails, isInSampleTown, type TownBusiness } from './town.ts'

/** Finds businesses by name or by what they do, for example "Roofers in Port Alder". */
export function findBusinesses(text: string): readonly TownBusiness[] {
  const [what = '', place = ''] = text.split(/ (?:in|near|around) (?=[A-Z\d])/)
  const words = getSearchWords(what)
  const kinds = findBusinessKinds(what)
  const isHere = isInSampleTown(place)
  return BUSINESSES.filter(
    (business) =>
      (kinds.includes(business.kind) ||
        getSearchWords(business.name).some((word) => words.includes(word))) &&
      (isHere || isBusinessInPlace(business, place)),
  )
}

/** Returns the companies that match all filters of a directory search. */
export function findCompaniesByFilters(query: URLSearchParams): Business[] {
  const getFilterText = (name: string) => query.get(name)?.trim() ?? ''
  const text = `${getFilterText('name')} ${getFilterText('keywords')}`
  return (text.trim() ? findBusinesses(text) : BUSINESSES)
    .filter((business) => {
      const { website, kind } = business
      const { linkedin_employees: size } = getCompanyDetails(business)
      const technologies = website ? `WordPress ${kind === 'shop' ? 'Shopify' : ''}` : ''
      return (
        isBusinessInPlace(business, getFilterText('locations')) &&
        includesAllParts(technologies, getFilterText('technologies')) &&
        isInRange(getFilterText('employee_ranges'), size) &&
        isInRange(getFilterText('revenue_ranges'), size * REVENUE_PER_EMPLOYEE)
      )
    })
    .map(toApolloSearchResult)
}

const REVENUE_PER_EMPLOYEE = 120_000

const toApolloSearchResult = ({ google_place_id, ...business }: TownBusiness): Business => ({
  ...business,
  ...getCompanyDetails(business),
  apollo_org_id: `apollo-${google_place_id}`,
  source: 'apollo',
})

const isBusinessInPlace = ({ address, city, zip }: Business, place: string) =>
  includesAllParts(`${address}, ${city}, OR ${zip}, Oregon, USA`, place)

/**
 * Returns whether a text, such as an address, contains all parts of a search: "Port Alder, Oregon"
 * has to match "Port Alder" and "Oregon".
 */
const includesAllParts = (text: string, commaSeparatedParts: string) =>
  commaSeparatedParts
    .split(',')
    .every((part) => text.toLowerCase().includes(part.trim().toLowerCase()))

/**
 * Returns whether a value is within the range that a search filter contains, such as "11-50",
 * "1M-10M" or "500M+". An empty range contains all values.
 */
function isInRange(range: string, value: number): boolean {
  const [from = 0, to = Infinity] = range
    .split('-')
    .map((end) => Number.parseFloat(end || '0') * (end.includes('M') ? 1_000_000 : 1))
  return range === '' || (value >= from && value <= to)
}
