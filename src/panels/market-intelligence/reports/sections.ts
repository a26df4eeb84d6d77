import { formatCount, titleCaseKey } from '../../../lib/text.ts'
import type { Census, MarketReport } from './report.ts'

export interface ReportSection {
  key: string
  heading: string
  text: string
}

/**
 * Matches the line break before each heading in the text of a market report. Headings are lines in
 * capital letters.
 */
const HEADING = /\r?\n(?=[A-Z]{2}[A-Z &]*(?:\r?\n|$))/

/** Splits the written report into sections. Returns an empty list if it has no headings. */
export function splitReportIntoSections(summary: string): ReportSection[] {
  const pieces = summary.split(HEADING).filter(Boolean)
  if (pieces.length < 2) return []
  return pieces.map((piece, index) => {
    const [heading = '', ...lines] = piece.split(/\r?\n/)
    return { key: `section-${index}`, heading: heading.trim(), text: lines.join('\n').trim() }
  })
}

const formatDollars = (value: number) => `$${formatCount(value)}`
const formatPercent = (value: number) => `${value}%`

/** Returns key figures about a place from the census. A figure of 0 means that it's unknown. */
export function getCensusFigures(census: Census): [name: string, value: string | null][] {
  const { demographics, income, housing, commute, education } = census
  const figures = [
    ['Population', demographics['total_population'], formatCount],
    ['Med. Income', income['median_household_income'], formatDollars],
    ['Med. Home', housing['median_home_value'], formatDollars],
    ['Med. Rent', housing['median_rent'], formatDollars],
    ['Avg Commute', commute['mean_travel_time'], (value: number) => `${value} min`],
    ['WFH', commute['work_from_home_pct'], formatPercent],
    ["Bachelor's+", education['bachelors_plus_pct'], formatPercent],
    ['Homeowners', housing['owner_occupied_pct'], formatPercent],
  ] as const
  return figures.map(([name, value, format]) => [name, value ? format(value) : null])
}

export interface Share {
  name: string
  value: number
}

const AGES = [
  ['under_18', '<18'],
  ['age_18_24', '18-24'],
  ['age_25_34', '25-34'],
  ['age_35_44', '35-44'],
  ['age_45_54', '45-54'],
  ['age_55_64', '55-64'],
  ['age_65_plus', '65+'],
] as const

export const getAgeDistribution = ({ age_groups }: Census): Share[] =>
  AGES.flatMap(([key, name]) => {
    const value = age_groups[`${key}_pct`]
    return value === undefined ? [] : { name, value }
  })

const DECADES = [
  ['built_2020_plus', '2020+'],
  ['built_2010_2019', '2010s'],
  ['built_2000_2009', '2000s'],
  ['built_1990_1999', '1990s'],
  ['built_1980_1989', '1980s'],
  ['built_1970_1979', '1970s'],
  ['built_1960_1969', '1960s'],
  ['built_pre_1960', '<1960'],
] as const

export const getHomesByDecadeBuilt = ({ housing_stock }: Census): Share[] =>
  DECADES.flatMap(([key, name]) => {
    const value = housing_stock[key]
    return value ? { name, value } : []
  })

const MIN_SHARE = 2

export const getEthnicityDistribution = ({ ethnicity }: Census): Share[] =>
  Object.entries(ethnicity)
    .map(([key, value]) => ({ name: titleCaseKey(key), value }))
    .filter(({ value }) => value > MIN_SHARE)
    .toSorted((one, other) => other.value - one.value)

export function getSpendingFigures({ spending_analysis: spending }: MarketReport) {
  if (!spending) return []
  const {
    spending_tier: tier,
    monthly_disposable: disposableIncome,
    estimated_annual_spending,
  } = spending
  return [
    ['Spending Tier', tier && titleCaseKey(tier)],
    ['Disposable', disposableIncome !== null ? `${formatDollars(disposableIncome)}/mo` : null],
    ...Object.entries(estimated_annual_spending)
      .slice(0, 4)
      .map(
        ([key, amount]) =>
          [titleCaseKey(key), amount ? `${formatDollars(amount)}/yr` : null] as const,
      ),
  ] as const
}

/** Returns the title of the competitor list, for example "Nearby Gyms (9)". */
export function getNearbyBusinessesTitle({
  business_type,
  competitor_count,
}: MarketReport): string {
  const type = titleCaseKey(business_type || 'businesses')
  return `Nearby ${type.endsWith('s') ? type : `${type}s`} (${competitor_count})`
}
