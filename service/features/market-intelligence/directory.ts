import { kindsIn, wordsOf } from './nearby.ts'
import type { Business } from './records.ts'
import { BUSINESSES, companyFacts, type TownBusiness } from './town.ts'

/** By name, or by what they do. */
export function find(text: string): readonly TownBusiness[] {
  const words = wordsOf(text)
  const kinds = kindsIn(text)
  return BUSINESSES.filter(
    ({ name, kind }) => kinds.includes(kind) || wordsOf(name).some((word) => words.includes(word)),
  )
}

/** The companies that fit all that a search of the directory was narrowed by. */
export function findCompanies(query: URLSearchParams): Business[] {
  const asked = (name: string) => query.get(name)?.trim() ?? ''
  const text = `${asked('name')} ${asked('keywords')}`
  return (text.trim() ? find(text) : BUSINESSES)
    .filter((business) => {
      const { address, city, zip, website, kind } = business
      const { linkedin_employees: size } = companyFacts(business)
      const technologies = website ? `WordPress ${kind === 'shop' ? 'Shopify' : ''}` : ''
      return (
        holds(`${address}, ${city}, OR, Oregon ${zip}, USA`, asked('locations')) &&
        holds(technologies, asked('technologies')) &&
        isWithin(asked('employee_ranges'), size) &&
        isWithin(asked('revenue_ranges'), size * REVENUE_OF_ONE)
      )
    })
    .map(asCompany)
}

const REVENUE_OF_ONE = 120_000

const asCompany = ({ google_place_id, ...business }: TownBusiness): Business => ({
  ...business,
  ...companyFacts(business),
  apollo_org_id: `apollo-${google_place_id}`,
  source: 'apollo',
})

/** "Port Alder, Oregon" asks for both. */
const holds = (text: string, wanted: string) =>
  wanted.split(',').every((part) => text.toLowerCase().includes(part.trim().toLowerCase()))

/** "11-50", "1M-10M" or "500M+". */
function isWithin(range: string, value: number): boolean {
  const [from = 0, to = Infinity] = range
    .split('-')
    .map((end) => Number.parseFloat(end || '0') * (end.includes('M') ? 1_000_000 : 1))
  return range === '' || (value >= from && value <= to)
}
