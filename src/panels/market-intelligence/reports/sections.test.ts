import { expect, test } from 'vitest'
import { readCensus, readReport } from './report.ts'
import {
  getAgeDistribution,
  getHomesByDecadeBuilt,
  getCensusFigures,
  getEthnicityDistribution,
  getNearbyBusinessesTitle,
  splitReportIntoSections,
} from './sections.ts'

test('a market report is split into sections at lines that are in capital letters', () => {
  const text = 'OVERVIEW\nA quiet place.\nTOP 3\nRISKS & RENTS\r\nHigh.\n\nLow.'
  expect(splitReportIntoSections(text)).toEqual([
    { key: 'section-0', heading: 'OVERVIEW', text: 'A quiet place.\nTOP 3' },
    { key: 'section-1', heading: 'RISKS & RENTS', text: 'High.\n\nLow.' },
  ])
  expect(splitReportIntoSections('Just words.\nA\nand more: NOTHING HERE')).toEqual([])
})

test('market report: census figures that are 0 or missing are left out', () => {
  const figures = getCensusFigures(
    readCensus({ commute: { work_from_home_pct: 0 }, housing: { median_rent: 1480 } }),
  )
  expect(figures.filter(([, value]) => value)).toEqual([['Med. Rent', '$1,480']])
})

test('the charts of a market report leave out missing and very small values', () => {
  const census = readCensus({
    age_groups: { age_65_plus_pct: 18, under_18_pct: 0 },
    ethnicity: { two_or_more: 2, asian: 8, white: 70 },
    housing_stock: { built_pre_1960: 19, built_2020_plus: 0 },
  })
  expect(getAgeDistribution(census).map(({ name }) => name)).toEqual(['<18', '65+'])
  expect(getEthnicityDistribution(census).map(({ name }) => name)).toEqual(['White', 'Asian'])
  expect(getHomesByDecadeBuilt(census).map(({ name }) => name)).toEqual(['<1960'])
  expect(getHomesByDecadeBuilt(readCensus({}))).toEqual([])
})

test('market report: the title of the nearby competitors contains the business type', () => {
  expect(getNearbyBusinessesTitle(readReport({ business_type: 'gym', competitor_count: 9 }))).toBe(
    'Nearby Gyms (9)',
  )
  expect(getNearbyBusinessesTitle(readReport({ business_type: '', competitor_count: 2 }))).toBe(
    'Nearby Businesses (2)',
  )
})
