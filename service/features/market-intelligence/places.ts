/*
 * Makes up sample data for ZIP code areas: figures about the residents, an outline for the map,
 * and a list of areas to compare. The last digit of a ZIP code drives the details of its area, so
 * the same code gives the same name, population and income each time. The census data takes its
 * population and income from those details and the rest from one shared constant, which keeps the
 * two views of an area in agreement.
 */
import { dateTimeFromNow } from '../../company/dates.ts'
import type { AreaDetails, Census, ZipArea } from './records.ts'
import { TOWN } from './town.ts'

/** Returns the census data for a ZIP code. */
export function getCensusData(zip: string): Census {
  // Nothing here needs the map, so it's left out. For a ZIP code that ends in 7, the population is
  // 14,000 + 7 × 830 = 19,810 and the income is 61,000 + 7 × 2,400 = 77,800.
  const { profile } = getAreaDetails(zip, true)
  // The copy is shallow. Groups such as `housing` are the same objects in every result, so
  // changing one would change it for all ZIP codes.
  return {
    ...CENSUS,
    zip,
    demographics: { total_population: profile?.population },
    income: { median_household_income: profile?.median_household_income },
  }
}

/** Sample census values that are the same for all ZIP codes. */
const CENSUS: Census = {
  housing: { median_home_value: 412_000, median_rent: 1480, owner_occupied_pct: 61.4 },
  commute: { mean_travel_time: 21.6, work_from_home_pct: 14.2 },
  education: { bachelors_plus_pct: 33.8 },
  age_groups: {
    under_18_pct: 19.1,
    age_18_24_pct: 7.4,
    age_25_34_pct: 13.2,
    age_35_44_pct: 14.8,
    age_45_54_pct: 13.1,
    age_55_64_pct: 14.3,
    age_65_plus_pct: 18.1,
  },
  ethnicity: { white: 71.2, hispanic: 12.6, asian: 8.1, two_or_more: 4.9, black: 1.9 },
  housing_stock: {
    built_2020_plus: 3.1,
    built_2010_2019: 7.6,
    built_2000_2009: 12.4,
    built_1990_1999: 13.9,
    built_1980_1989: 15.2,
    built_1970_1979: 18.6,
    built_1960_1969: 9.8,
    built_pre_1960: 19.4,
  },
}

export const VIABILITY = `OVERVIEW
A second yard here would be twelve minutes from most of your customers. Four in ten homes have a roof that’s more than forty years old.

DEMAND & COMPETITION
Nine roofers work in this area. Two of them have a yard in town, and both also send crews to Harrow Bay.

RISKS
Yard rents have gone up 10% in two years. The road along the quay floods every winter.

NEXT STEPS
Visit the two yards on Foundry Road, and ask for a three-year lease.`

/** Creates sample ZIP code areas, sorted by their share of older houses. */
export const createSampleZipAreas = (firstZip: number, count: number): ZipArea[] =>
  Array.from({ length: count }, (_, index) => ({
    zip: String(firstZip + index * 3),
    households: index === count - 1 ? 60 : 9200 - index * 410,
    older_housing_pct: Number((72.4 - index * 2.7).toFixed(1)),
    older_housing_units: index === count - 1 ? null : 6600 - index * 390,
    owner_occupied_pct: 58 + (index % 5) * 3,
    single_family_pct: 64 + (index % 4) * 5,
  }))

/**
 * There are six names for ten possible digits, so codes that end in 6 to 9 reuse the first four.
 */
const NAMES = ['Harbor Side', 'Oak Hill', 'Foundry Quarter', 'North Quay', 'Dunmore', 'Millbrook']

const toLabeledPercent = (label: string, percent: number) => ({ label, percent })

export function getAreaDetails(zip: string, shouldOmitMap: boolean): AreaDetails {
  const seed = Number(zip) % 10
  // The west edge moves from 0.05 degrees west of the town's position (digit 0) to 0.04 degrees
  // east of it (digit 9). Areas of neighboring digits overlap, because each is 0.08 degrees wide.
  const west = TOWN.lng - 0.05 + seed * 0.01
  const south = TOWN.lat - 0.03 + seed * 0.006
  const bounds: [number, number, number, number] = [west, south, west + 0.08, south + 0.05]
  // Touches all four sides of `bounds`, so the offsets in both have to change together. The last
  // point repeats the first to close the ring.
  const outline: [number, number][] = [
    [west, south + 0.01],
    [west + 0.03, south],
    [west + 0.08, south + 0.015],
    [west + 0.07, south + 0.05],
    [west + 0.02, south + 0.045],
    [west, south + 0.01],
  ]
  // The percentages of each breakdown add up to 100. Without a map, the `map` key is absent, not
  // null.
  return {
    place: {
      label: NAMES[seed % NAMES.length]!,
      description:
        'Quiet streets between the harbor and the old foundry, with many houses from the 1960s.',
    },
    profile: {
      population: 14_000 + seed * 830,
      population_moe: 410,
      median_age: 38.4 + seed / 2,
      median_age_moe: 1.1,
      median_household_income: 61_000 + seed * 2400,
      income_moe: 3900,
      age: [
        toLabeledPercent('Under 18', 21),
        toLabeledPercent('18 to 34', 22.5),
        toLabeledPercent('35 to 64', 38),
        toLabeledPercent('65 and over', 18.5),
      ],
      income: [
        toLabeledPercent('Under $50,000', 34),
        toLabeledPercent('$50,000 to $99,999', 33),
        toLabeledPercent('$100,000 and more', 33),
      ],
      occupation: [
        toLabeledPercent('Management and science', 38),
        toLabeledPercent('Service', 18),
        toLabeledPercent('Sales and office', 21),
        toLabeledPercent('Construction and repair', 11),
        toLabeledPercent('Production and transport', 12),
      ],
      estimate_period: '2020–2024',
      limits: 'Small areas have wide margins of error.',
      retrieved_at: dateTimeFromNow(-30),
      source_urls: ['https://data.example/profile', 'https://data.example/occupation'],
    },
    warnings: [],
    ...(!shouldOmitMap && {
      map: {
        bounds,
        rings: [outline],
        source: '2024 census ZIP areas',
        limits: 'Boundaries are simplified.',
      },
    }),
  }
}
