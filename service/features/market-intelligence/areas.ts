/*
 * Keeps neighborhood comparisons in a table and serves them over the API. A new comparison is
 * stored as queued and returned at once; a run from the shared run service later fills in the
 * result and marks it complete. The result is sample data, built from a first ZIP code and a
 * number of areas. Saved ZIP codes live on the comparison itself, apart from its result.
 */
import { dateTimeFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import companies from '../companies/companies.ts'
import { getAreaDetails, createSampleZipAreas } from './places.ts'
import type { AreaResearch } from './records.ts'
import marketRuns from './runs.ts'

interface Research extends AreaResearch {
  company_id: number | null
  saved_zips: string[]
}

interface ComparisonRequest {
  service: string
  locations: string[]
  radius_miles: number
  focus: 'older_homes' | 'households'
  company_id: number | null
}

/** Endpoints for comparing neighborhoods, based on census data. */
export default function marketAreas(world: World) {
  const runs = world.use(marketRuns)
  const company_id = world.use(companies).companies.all()[0]?.id ?? null
  // Shared by the samples below, which add their locations and can override the focus. The const
  // assertion keeps the focus a literal, as the input type requires.
  const input = { service: 'Roofing', radius_miles: 15, focus: 'older_homes' as const }
  const table = world.table<Research>({
    item: 'comparison',
    blank: () => ({ company_id, saved_zips: [], created_at: new Date().toISOString() }),
    sample: [
      {
        status: 'needs_attention',
        note: 'The census service didn’t respond for Harrow Bay. Start this comparison again.',
        input: { ...input, locations: ['Harrow Bay, OR'] },
        created_at: dateTimeFromNow(-22),
      },
      {
        status: 'partial',
        input: { ...input, locations: ['Salem, OR', 'Bend, OR'], focus: 'households' },
        result: {
          ...createSampleAreaComparison(97301, 6),
          warnings: ['Two ZIP areas of Bend have no estimates.'],
        },
        created_at: dateTimeFromNow(-8),
      },
      {
        status: 'complete',
        input: { ...input, locations: ['Port Alder, OR'] },
        saved_zips: ['97138'],
        result: createSampleAreaComparison(97138, 20),
        created_at: dateTimeFromNow(-3).replace('T', ' ').slice(0, 19),
      },
    ],
    // Newest first by id, which is why the samples above are written from oldest to newest.
    sort: (a, b) => b.id - a.id,
  })

  world.on('GET /api/mi/residential', ({ query }) => {
    const company = query.get('company_id')
    // Without a company in the query, comparisons of all companies are returned. The query value
    // is text, so it is converted before comparing.
    const all = table
      .all()
      .filter((research) => !company || research.company_id === Number(company))
    const { rows, pagination } = paginate(all, query, 10)
    return { research: rows, has_more: pagination.has_more }
  })
  world.on('GET /api/mi/residential/:id', ({ params, query }) => {
    const research = table.get(params.id)
    const zip = query.get('area_details')
    // One endpoint gives two shapes: a single area when a ZIP code is asked for, otherwise the
    // whole comparison. The overview flag counts by its presence, whatever its value.
    return zip ? { area: getAreaDetails(zip, query.has('overview')) } : { research }
  })
  world.on('POST /api/mi/residential', ({ json }) => {
    // Takes the company out of the request, because it is stored beside the input and not within
    // it.
    const { company_id: company = null, ...asked } = json<ComparisonRequest>()
    if (!asked.service || !asked.locations?.length)
      throw refuse(422, 'Enter your service and at least one place.')
    // Must be added before the run starts, since the run refers to this id and its callback
    // updates the same row.
    const research = table.add({
      status: 'queued',
      company_id: company,
      input: asked as ComparisonRequest,
    })
    const about = { note: `Comparing areas for ${asked.service}.`, resource_id: research.id }
    runs.startRun('residential_areas', 8000, about, () => {
      table.change(research.id, {
        status: 'complete',
        result: createSampleAreaComparison(97138, 12),
      })
      return { note: `Your area comparison for ${asked.service} is ready.` }
    })
    return { research }
  })
  world.on('POST /api/mi/residential/:id/areas', ({ params, json }) => {
    const { zip = '', saved } = json<{ zip: string; saved: boolean }>()
    // Removing the ZIP code first makes saving it twice harmless: it moves to the end and isn't
    // duplicated. With "97138" saved, adding "97301" gives both, and unsaving "97138" then leaves
    // "97301".
    const otherZips = table.get(params.id).saved_zips.filter((other) => other !== zip)
    return {
      saved_zips: table.change(params.id, { saved_zips: saved ? [...otherZips, zip] : otherZips })
        .saved_zips,
    }
  })
  return table
}

/**
 * Returns new objects on each call, so comparisons don't share their warnings. The partial sample
 * replaces the empty warnings after spreading this.
 */
const createSampleAreaComparison = (firstZip: number, count: number) => ({
  areas: createSampleZipAreas(firstZip, count),
  estimate_period: '2020–2024',
  comparison_basis: 'older_housing_units',
  warnings: [],
  limitations: 'Estimates are based on a sample of homes.',
  source_url: 'https://data.example/housing',
  boundary_source: 'https://data.example/boundaries',
  retrieved_at: dateTimeFromNow(-30),
})
