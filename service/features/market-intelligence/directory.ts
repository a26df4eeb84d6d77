import { findKinds, getWords } from './nearby.ts'
import type { Business } from './records.ts'
import { BUSINESSES, companyFacts, isInTown, type TownBusiness } from './town.ts'

/** Finds businesses by name or by what they do, for example "Roofers in Port Alder". */
export function findBusinesses(text: string): readonly TownBusiness[] {
  const [what = '', place = ''] = text.split(/ (?:in|near|around) (?=[A-Z\d])/)
  const words = getWords(what)
  const kinds = findKinds(what)
  const isHere = isInTown(place)
  return BUSINESSES.filter(
    (business) =>
      (kinds.includes(business.kind) ||
        getWords(business.name).some((word) => words.includes(word))) &&
      (isHere || isIn(business, place)),
  )
}

/** The companies that match all filters of a directory search. */
export function findCompanies(query: URLSearchParams): Business[] {
  const asked = (name: string) => query.get(name)?.trim() ?? ''
  const text = `${asked('name')} ${asked('keywords')}`
  return (text.trim() ? findBusinesses(text) : BUSINESSES)
    .filter((business) => {
      const { website, kind } = business
      const { linkedin_employees: size } = companyFacts(business)
      const technologies = website ? `WordPress ${kind === 'shop' ? 'Shopify' : ''}` : ''
      return (
        isIn(business, asked('locations')) &&
        includesEvery(technologies, asked('technologies')) &&
        isWithin(asked('employee_ranges'), size) &&
        isWithin(asked('revenue_ranges'), size * REVENUE_OF_ONE)
      )
    })
    .map(toCompany)
}

const REVENUE_OF_ONE = 120_000

const toCompany = ({ google_place_id, ...business }: TownBusiness): Business => ({
  ...business,
  ...companyFacts(business),
  apollo_org_id: `apollo-${google_place_id}`,
  source: 'apollo',
})

const isIn = ({ address, city, zip }: Business, place: string) =>
  includesEvery(`${address}, ${city}, OR ${zip}, Oregon, USA`, place)

/** "Port Alder, Oregon" has to match both parts. */
const includesEvery = (text: string, wanted: string) =>
  wanted.split(',').every((part) => text.toLowerCase().includes(part.trim().toLowerCase()))

/** The range is "11-50", "1M-10M" or "500M+". */
function isWithin(range: string, value: number): boolean {
  const [from = 0, to = Infinity] = range
    .split('-')
    .map((end) => Number.parseFloat(end || '0') * (end.includes('M') ? 1_000_000 : 1))
  return range === '' || (value >= from && value <= to)
}
