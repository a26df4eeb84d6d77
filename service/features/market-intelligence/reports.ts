/*
 * Serves location reports and business plans: lists them, shows or renames a report, deletes a
 * plan, and turns either into a PDF. A request for a new report only starts a background run and
 * returns its id; the report is written and saved when the run ends, and the run's result then
 * carries the report's id. Both the text of a report and its detail view look up competitors and
 * census data by ZIP code, so the ZIP code stored with a report decides what can be shown.
 */
import { formatCount, formatCountWithNoun } from '../../../src/lib/text.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { createPdf } from '../../company/pdf.ts'
import { createDownloadResponse } from '../../world/download.ts'
import { refuse, type World } from '../../world/world.ts'
import conversations from '../chat/conversations.ts'
import marketIntelligence from './businesses.ts'
import { findBusinessKinds } from './nearby.ts'
import { getCensusData, VIABILITY } from './places.ts'
import type { MarketReport } from './records.ts'
import marketRuns from './runs.ts'
import { BUSINESSES, isInSampleTown, TOWN } from './town.ts'

interface Report {
  id: number
  title: string
  /**
   * Null if the request didn't name a company. Such a report only appears in the list that isn't
   * filtered by company.
   */
  company_id: number | null
  target_address: string
  business_type: string
  /**
   * Empty if the location's ZIP code isn't known. The report then has no census data and no
   * competitors.
   */
  zip: string
  walkability_score: number | null
  /**
   * The text without the title, which is put above it in the PDF.
   */
  ai_report: string
  created_at: string
}

interface BusinessPlan {
  id: number
  title: string
  plan_type: string
  company_name: string | null
  thread_id: number | null
  created_at: string
  /** The complete text of the report, in Markdown. */
  text: string
}

/** Endpoints for two kinds of generated documents: reports about a location, and business plans. */
export default function marketReports(world: World) {
  const market = world.use(marketIntelligence)
  const runs = world.use(marketRuns)
  const reports = world.table<Report>({
    item: 'report',
    // Supplies what a new report leaves out, such as the walkability score. It's a function so
    // that the creation time is read when it's called, not once when the endpoints are set up.
    blank: () => ({
      company_id: null,
      zip: TOWN.zip,
      walkability_score: 62,
      created_at: new Date().toISOString(),
    }),
    sample: [
      {
        title: 'A second yard in Northbay',
        company_id: market.ownCompanyId,
        target_address: '40 Foundry Road, Northbay',
        business_type: 'roofer',
        ai_report: VIABILITY,
        created_at: dateTimeFromNow(-14, '16:45'),
      },
      {
        title: 'Harrow Bay: homes by the water',
        target_address: 'Harrow Bay, OR',
        business_type: '',
        walkability_score: null,
        zip: '',
        ai_report:
          'A quiet area with few new homes. Most roofs were replaced in the last ten years.',
        created_at: dateTimeFromNow(-41),
      },
    ],
    check: { title: (title) => !title?.trim() && 'Give the report a name.' },
    // Puts the newest first. ISO timestamps in the same format sort by time when compared as text.
    // The documents registered below are the first three of the list, so they depend on this
    // order.
    sort: (a, b) => b.created_at.localeCompare(a.created_at),
  })
  const plans = world.table<BusinessPlan>({
    item: 'plan',
    sample: [
      {
        title: 'Care plans for landlords',
        plan_type: 'business_plan',
        company_name: 'Brightwater Roofing',
        thread_id: world.use(conversations).getSampleThread('Winter maintenance newsletter').id,
        created_at: dateTimeFromNow(-12, '11:30'),
        text: CARE_PLANS,
      },
    ],
  })
  // Passes a function instead of a list, so that reports added or renamed later are included
  // whenever it's called.
  market.registerDocuments(() =>
    reports
      .all()
      .slice(0, 3)
      .map(({ id, title, created_at }) => ({
        id,
        kind: 'location_report',
        thread_id: null,
        title,
        detail: 'Location report',
        updated_at: created_at,
      })),
  )

  /**
   * Responses to requests for a new report, by request id. If the app repeats a request because its
   * response was lost, it gets the same response again instead of a second report.
   */
  const responsesByRequestId = new Map<string, object>()
  world.on('GET /api/mi/location-analysis', ({ query }) => {
    // Uses `||` so that an empty address falls back to the ZIP code, too.
    const place = query.get('address') || query.get('zip')
    if (!place) throw refuse(422, 'Enter an address or a ZIP code.')
    const id = query.get('client_request_id') ?? ''
    const existing = responsesByRequestId.get(id)
    if (existing) return existing
    // The report doesn't exist until this function runs, 9 seconds later. Until then, the app can
    // only follow the run.
    const run = runs.startRun('market_report', 9000, { note: `Researching ${place}…` }, () => {
      // Without a separate ZIP code, five digits at the very end of the address are used: "5 Elm
      // Street, 12345" gives 12345. A longer form such as 12345-6789 doesn't match.
      const zip = query.get('zip') || /\b\d{5}$/.exec(place)?.[0]
      // Used for both the saved record and the text, so that they agree on the location. If no ZIP
      // code was found, an address in the sample town gets the town's code, and any other address
      // gets none.
      const about = {
        target_address: place,
        business_type: query.get('business_type') ?? '',
        zip: zip ?? (isInSampleTown(place) ? TOWN.zip : ''),
      }
      // A missing or non-numeric company id becomes 0 or NaN, and `||` turns both into null.
      const report = reports.add({
        ...about,
        title: place,
        company_id: Number(query.get('company_id')) || null,
        ai_report: buildLocationMarketReport(about),
      })
      // The note is also sent as the notification. The app finds the finished report through
      // `report_id`.
      return { note: `Your report on ${place} is ready.`, result: { report_id: report.id } }
    })
    const answer = { run_id: run.id, message: 'Queued. You can close this panel.' }
    // Stored as soon as the run has started, so a repeated request gets the same run id even while
    // the research is still going on.
    responsesByRequestId.set(id, answer)
    return answer
  })

  world.on('GET /api/mi/location-reports', ({ query }) => ({
    reports: reports
      .all()
      .filter(
        ({ company_id }) =>
          !query.get('company_id') || company_id === Number(query.get('company_id')),
      ),
  }))
  world.on('GET /api/mi/location-reports/:id', ({ params }) => {
    const report = reports.get(params.id)
    // Competitors and census data are looked up again for each request, while the text stays as it
    // was when the report was made. The extra facts are only added for the sample town's ZIP code;
    // elsewhere their keys are absent.
    return {
      report: { ...report, map_url: `/tiles/12/${report.id}/0.png` },
      competitors: getCompetitors(report).map(({ name, google_rating, google_reviews }) => ({
        name,
        google_rating,
        google_reviews,
      })),
      census: report.zip ? getCensusData(report.zip) : null,
      ...(report.zip === TOWN.zip && FACTS),
    }
  })
  // Takes nothing but the title from the request. A missing title becomes an empty one, for which
  // the table's check returns its message.
  world.on('PATCH /api/mi/location-reports/:id/rename', ({ params, json }) => {
    reports.change(params.id, { title: json<Report>().title ?? '' })
  })
  world.on('GET /api/mi/location-reports/:id/pdf', ({ params }) => {
    const { title, ai_report } = reports.get(params.id)
    return createDownloadResponse(createPdf(`${title}.pdf`, `# ${title}\n\n${ai_report}`))
  })

  world.on('GET /api/mi/plans', () => ({ plans: plans.all() }))
  world.on('DELETE /api/mi/plans/:id', ({ params }) => plans.remove(params.id))
  world.on('GET /api/mi/plans/:id/download', ({ params }) => {
    const { title, text } = plans.get(params.id)
    return createDownloadResponse(createPdf(`${title}.pdf`, `# ${title}\n\n${text}`))
  })
  return { reports, plans }
}

/**
 * Just the two fields that the lookups need, so that the text can be built before the report has
 * been saved.
 */
type Place = Pick<Report, 'business_type' | 'zip'>

/**
 * Returns the competitors near a location. The directory only contains businesses of one town, so
 * there are none anywhere else.
 */
const getCompetitors = ({ business_type, zip }: Place) =>
  BUSINESSES.filter(
    ({ kind }) => zip === TOWN.zip && findBusinessKinds(business_type).includes(kind),
  )

function buildLocationMarketReport(place: Place): string {
  // Without a ZIP code, both values are undefined, and the overview below asks for a code instead.
  const { demographics, income } = place.zip ? getCensusData(place.zip) : {}
  const competitors = getCompetitors(place)
  // Ratings are converted because they can be text; null counts as 0 and goes last. With equal
  // ratings, the business listed first wins. `best` is undefined if there are no competitors.
  const [best] = competitors.toSorted(
    (one, other) => Number(other.google_rating) - Number(one.google_rating),
  )
  // Keeps two empty results apart: in the town, the directory has no match for this kind of
  // business; anywhere else, or without a ZIP code, there's no data to search.
  const competition = best
    ? `${formatCountWithNoun(competitors.length, 'business', 'businesses')} of this kind ${competitors.length > 1 ? 'work' : 'works'} in ${TOWN.city}. ${best.name} has the best rating, with ${best.google_rating} stars.`
    : place.zip === TOWN.zip
      ? `The ${TOWN.city} directory doesn’t list any of these businesses.`
      : `The local service only has data on businesses in ${TOWN.city}, so it can’t show the competition here.`
  const overview = place.zip
    ? `${formatCount(demographics?.['total_population'])} people live in ${place.zip}. The median household income is $${formatCount(income?.['median_household_income'])} a year.`
    : 'Add a ZIP code to see who lives here.'
  // Headings are lines in capitals with a blank line before the next section, as in the sample
  // report's text.
  return `OVERVIEW\n${overview}\n\nDEMAND & COMPETITION\n${competition}\n\nNEXT STEPS\nVisit at the busiest time of day for this type of business, and ask people nearby what’s missing.`
}

/**
 * Headings start at the second level, because the download adds the plan's title as the
 * first-level heading.
 */
const CARE_PLANS = `## The offer
Two visits a year for each house, in April and in October: gutters, flashing, missing shingles, and a report with photos. $240 a year per house, or $190 for the fifth house and up.

## Who buys it
Landlords with three or more houses in Port Alder. 46 of them are already customers. Most only call once the ceiling is wet.

## What it takes
- A crew of two for six weeks in spring and six weeks in fall.
- A letter in March, and calls to the twelve largest landlords.

## What it brings
About $26,000 a year with 120 houses. Half of the visits lead to a repair, averaging $380.

## Risks
A wet spring pushes visits into the busiest weeks. Start with 60 houses and track the hours.`

/**
 * Merged into the top level of the detail response, so the keys have to be those of a market
 * report.
 */
const FACTS: Partial<MarketReport> = {
  complementary_businesses: {
    hardware_stores: { count: 3 },
    real_estate_agencies: { count: 6 },
    cafes: { count: 11 },
  },
  spending_analysis: {
    spending_tier: 'upper_middle',
    monthly_disposable: 1640,
    estimated_annual_spending: {
      home_repairs: 3100,
      dining_out: 2900,
      groceries: 6200,
      travel: 1800,
      clothing: 1400,
    },
  },
}
