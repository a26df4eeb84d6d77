/*
 * Finds businesses, stores them in lists, and runs research on them in the background. A search
 * result has no lasting id until it is saved or imported; from then on it lives inside its list,
 * and changes to it go through the list's table. Saving and importing both end in
 * startBusinessResearch, whose run writes the details back when it finishes. Deep dives are
 * separate records in memory, tied to a list and a business by id. At setup, the sample lists must
 * be added before leads are linked to them and before the sample deep dives are made.
 */
import { dateTimeFromNow } from '../../company/dates.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { buildCsvText, readCsvRecords } from '../../world/csv.ts'
import { createDownloadResponse } from '../../world/download.ts'
import { refuse, type World } from '../../world/world.ts'
import companies from '../companies/companies.ts'
import dashboard from '../home/dashboard.ts'
import leadTracker from '../lead-tracker/leads.ts'
import { findBusinesses, findCompaniesByFilters } from './directory.ts'
import marketNearby from './nearby.ts'
import type { Business, DeepDive, Person, Place, ResearchRun, SavedList } from './records.ts'
import marketRuns from './runs.ts'
import {
  DIVE_TEXT,
  addSampleResearchDetails,
  LOOKUPS,
  createSamplePerson,
  SUMMARY,
} from './town.ts'

interface List extends SavedList {
  results: SavedBusiness[]
  updated_at: string
}

export interface SavedBusiness extends Business {
  id: number
  /** Ids of contacts who work at this business and are linked to its lead. */
  linked_contact_ids?: number[]
}

interface SaveRequest {
  nearby_action: string
  results: (Business & Pick<Place, 'formatted_address'>)[]
  query: string
  title: string
  mode: string
  company_id: number
}

const RESEARCH_MS = 14_000

/**
 * Endpoints for finding businesses, saving them in lists, and researching the businesses in a list.
 */
export default function marketIntelligence(world: World) {
  const nearby = world.use(marketNearby)
  const runs = world.use(marketRuns)
  const ownCompanyId = world.use(companies).companies.all()[0]?.id ?? null
  const { leads } = world.use(leadTracker)
  const dives: DeepDive[] = []
  const diveRuns: ResearchRun[] = []
  // Returns nothing until registerDocuments replaces it. The dashboard section calls it through
  // this variable, so the replacement can come after the section is registered.
  let documents: () => object[] = () => []

  // Ids come from the world's counter and not from the position in the list, so a business can be
  // found by its id alone, whichever list it is in.
  const assignBusinessIds = (results: readonly Business[]): SavedBusiness[] =>
    results.map((business) => ({ ...business, id: world.nextId() }))
  const lists = world.table<List>({
    item: 'saved list',
    blank: () => ({
      search_mode: 'prospecting',
      enrichment_status: 'complete',
      company_id: ownCompanyId,
      created_at: new Date().toISOString(),
      updated_at: new Date().toISOString(),
    }),
    check: { title: (title) => !title?.trim() && 'Give the list a name.' },
    // Derives both counts from the results, so code that changes a list sets just the results and
    // can't leave the counts behind.
    save: (list) => ({
      ...list,
      rows_found: list.results.length,
      results_enriched: list.results.filter(isBusinessResearched).length,
    }),
    // Latest change first. Timestamps are compared as text, and the higher id wins when they are
    // equal.
    sort: (a, b) => b.updated_at.localeCompare(a.updated_at) || b.id - a.id,
  })
  for (const { found, ...sample } of createSampleBusinessLists()) {
    lists.add({
      created_at: sample.updated_at,
      ...sample,
      query_text: sample.title,
      results: assignBusinessIds(found),
    })
  }
  // The sample leads only contain the titles of their saved lists. Now that the lists exist, add
  // the ids.
  for (const lead of leads.all())
    lead.saved_lists = lead.saved_lists.flatMap(({ title }) => {
      // Matches by exact title and replaces the placeholder id with the real one. A title without
      // a list is dropped from the lead, so no link leads nowhere.
      const list = lists.all().find((other) => other.title === title)
      return list ? { id: list.id, title } : []
    })

  /** Starts background research on businesses of a list. By default, this includes all of them. */
  const startBusinessResearch = (
    list: List,
    ids: readonly number[] = list.results.map(({ id }) => id),
  ) => {
    // Set before the run starts, so a client that asks for progress right away already sees the
    // research as going on.
    lists.change(list.id, { enrichment_status: 'enriching' })
    // The business id is included just when a single one is researched; otherwise the run is
    // described by its list.
    const about = {
      note: `Researching ${ids.length} businesses in “${list.title}”.`,
      resource_id: list.id,
      ...(ids.length === 1 && { result_id: ids[0]! }),
    }
    runs.startRun('enrichment', RESEARCH_MS, about, () => {
      // Reads the list again, because it may have been renamed or edited while the run was going.
      // Using the list from the start would overwrite those edits. Businesses outside the
      // requested ids are kept as they are.
      const { title, results } = lists.get(list.id)
      lists.change(list.id, {
        enrichment_status: 'complete',
        updated_at: new Date().toISOString(),
        results: results.map((business) =>
          ids.includes(business.id)
            ? { ...addSampleResearchDetails(business), id: business.id }
            : business,
        ),
      })
      return { note: `The research of “${title}” is finished.` }
    })
  }
  /**
   * Some sample lists are marked as being researched, but have no running job. This starts their
   * research.
   */
  const resumeBusinessResearch = () => {
    for (const list of lists.all())
      if (list.enrichment_status === 'enriching' && runs.getProgress(list.id) === undefined)
        startBusinessResearch(list)
  }

  world.on('GET /api/mi/search', ({ query }) => {
    const action = query.get('nearby_action')
    if (action) return nearby.runReadAction(action, query)
    return {
      results: findBusinesses(query.get('q') ?? '').slice(0, Number(query.get('limit')) || 20),
    }
  })
  world.on('GET /api/mi/search-b2b', ({ query }) => {
    const all = findCompaniesByFilters(query)
    const size = Number(query.get('limit')) || 25
    // Page 2 with a size of 25 ends at 50, so the slice covers items 25 to 49, and there is more
    // if the total exceeds 50. A missing, zero or unreadable page counts as page 1.
    const pageEndIndex = (Number(query.get('page')) || 1) * size
    return {
      results: all.slice(pageEndIndex - size, pageEndIndex),
      has_more: pageEndIndex < all.length,
      total: all.length,
    }
  })
  // Saves search results as a new list and starts research on all of them. The title falls back to
  // the query and then to a fixed text, also when it is empty, so the list's title check has
  // something to accept. The API calls a list a job, hence the name of the returned id.
  const saveBusinessesAsList = ({
    results = [],
    query = '',
    title,
    mode,
    company_id,
  }: Partial<SaveRequest>) => {
    if (results.length === 0) throw refuse(422, 'Choose at least one business.')
    const list = lists.add({
      title: title || query || 'Saved research',
      query_text: query,
      search_mode: mode ?? 'prospecting',
      company_id: company_id ?? ownCompanyId,
      results: assignBusinessIds(results.map(splitBusinessAddress)),
    })
    startBusinessResearch(list)
    return { job_id: list.id }
  }
  world.on('POST /api/mi/save', ({ json }) => {
    const input = json<SaveRequest>()
    // One endpoint serves two features: a request that names a nearby action goes to the map
    // search, and the rest become lists.
    return input.nearby_action
      ? nearby.runWriteAction(input.nearby_action, input)
      : saveBusinessesAsList(input)
  })

  // Leaves out the businesses, which can number over a thousand in a list, and the change date
  // that SavedList doesn't need.
  const toListWithoutResults = ({ results: _, updated_at: __, ...facts }: List): SavedList => facts
  world.on('GET /api/mi/jobs', ({ query }) => {
    resumeBusinessResearch()
    const company = query.get('company_id')
    const matches = lists.all().filter((list) => !company || list.company_id === Number(company))
    return { jobs: matches.map(toListWithoutResults) }
  })
  world.on('GET /api/mi/jobs/:id', ({ params }) => {
    const list = lists.get(params.id)
    return { job: toListWithoutResults(list), results: list.results }
  })
  world.on('DELETE /api/mi/jobs/:id', ({ params }) => {
    // Takes the id from the list because the route parameter is text, while runs were started with
    // the list's own id.
    const { id } = lists.get(params.id)
    lists.remove(id)
    // Without this, a run still going would finish later and try to update a list that no longer
    // exists.
    runs.cancelRuns(id)
  })
  world.on('PATCH /api/mi/jobs/:id/rename', ({ params, json }) => {
    // A missing title becomes an empty one, which the title check of the table answers with its
    // message.
    lists.change(params.id, { title: json<List>().title ?? '' })
  })
  world.on('GET /api/mi/jobs/:id/progress', ({ params }) => {
    resumeBusinessResearch()
    const { id, enrichment_status, rows_found, results_enriched } = lists.get(params.id)
    const total = rows_found ?? 0
    // Progress is a fraction while a run is going: 0.5 of 5 businesses shows as 2. Without a run
    // it is undefined, and the stored count is used.
    const part = runs.getProgress(id)
    return {
      status: enrichment_status,
      total,
      enriched: part === undefined ? results_enriched : Math.floor(part * total),
      enrichment_note: part === undefined ? null : 'Reading websites and directories…',
    }
  })
  world.on('POST /api/mi/jobs/:id/re-enrich', ({ params }) =>
    startBusinessResearch(lists.get(params.id)),
  )
  world.on('GET /api/mi/jobs/:id/export', ({ params }) => {
    const { title, results } = lists.get(params.id)
    const columns = [
      'name',
      'address',
      'city',
      'state',
      'zip',
      'phone',
      'email',
      'website',
    ] as const
    // Follows the order of the columns, which is also the header row. Missing values become empty
    // cells so that later ones don't shift.
    const rows = results.map((business) => columns.map((column) => business[column] ?? ''))
    return createDownloadResponse(
      new File([buildCsvText([[...columns], ...rows])], `${title}.csv`, { type: 'text/csv' }),
    )
  })
  world.on('GET /api/mi/competitive-summary/:id', ({ params, query }) => {
    lists.get(params.id)
    const refreshNote = query.get('refresh') ? '\n\nUpdated just now.' : ''
    return { summary: `${SUMMARY}${refreshNote}` }
  })

  /** Finds a business by its id, and the list that contains it. */
  const findBusinessAndList = (id: unknown) => {
    for (const list of lists.all()) {
      // Route parameters are text, so the id is converted before comparing.
      const business = list.results.find((other) => other.id === Number(id))
      if (business) return { list, business }
    }
    throw refuse(404, 'This business is no longer in your research.')
  }
  // Merges changes into one business and saves a new results array through the table, which also
  // updates the derived counts. Fields that aren't in the changes stay as they were.
  const changeBusiness = (id: unknown, changes: Partial<SavedBusiness>) => {
    const { list, business } = findBusinessAndList(id)
    const results = list.results.map((other) =>
      other.id === business.id ? { ...business, ...changes } : other,
    )
    lists.change(list.id, { results })
  }
  world.on('POST /api/mi/results/:id/re-enrich', ({ params }) => {
    const { list, business } = findBusinessAndList(params.id)
    startBusinessResearch(list, [business.id])
  })

  // Adds a deep dive with sample findings. Some vary with the length of the name so that
  // businesses differ: "Old Cannery Lofts" has 17 characters, which gives 193 indexed pages and no
  // active ads. Lists and nested findings are stored as JSON text. The given fields come last and
  // override the samples.
  const addBusinessDeepDive = (business: Business, fields: Partial<DeepDive>) =>
    dives.push({
      id: world.nextId(),
      result_id: business.id ?? 0,
      job_id: 0,
      name: business.name ?? '',
      city: business.city ?? null,
      state: business.state ?? null,
      website: business.website ?? null,
      google_rating: business.google_rating ?? null,
      google_ads_active: (business.name?.length ?? 0) % 2 === 0,
      indexed_pages: 40 + (business.name?.length ?? 0) * 9,
      top_keywords: JSON.stringify([
        { keyword: 'apartments port alder', position: 3 },
        { keyword: 'rent by the harbor', position: 7 },
      ]),
      ad_keywords: JSON.stringify([{ keyword: 'apartments near me' }]),
      site_technologies: JSON.stringify(['WordPress', 'Booking form']),
      content_analysis: JSON.stringify({ article_sample_count: 4 }),
      media_mentions: JSON.stringify([
        {
          url: 'https://news.example/harbor',
          title: 'New apartments at the harbor',
          source: 'Alder News',
        },
      ]),
      social_activity: JSON.stringify({ facebook: { followers: 1840, rating: 4.4 } }),
      raw_report: DIVE_TEXT,
      serpapi_credits_used: 6,
      ...fields,
    })
  world.on('POST /api/mi/deep-dive', ({ json }) => {
    const input = json<{
      result_ids: number[]
      job_id: number
      company_id: number | null
      research_focus: string | null
    }>()
    const { result_ids = [], job_id = 0, company_id = null, research_focus = null } = input
    if (result_ids.length === 0 || result_ids.length > 5)
      throw refuse(422, 'Choose one to five businesses.')
    const startedRuns = result_ids.map((id) => {
      // Looked up when the run starts, so the dive describes the business as it was then, even if
      // its list changes meanwhile.
      const { business } = findBusinessAndList(id)
      const about = { note: `Studying ${business.name}.`, resource_id: job_id, result_id: id }
      return runs.startRun('deep_research', 9000, about, () => {
        // The dive is added at the end of the run, so the results endpoint doesn't show it before
        // then.
        addBusinessDeepDive(business, { job_id, company_id, research_focus })
        return { note: `The deep dive into ${business.name} is ready.` }
      })
    })
    diveRuns.push(...startedRuns)
    // These are ids of runs, which the status endpoint expects. The finished dives get ids of
    // their own.
    return { deep_dive_ids: startedRuns.map(({ id }) => id) }
  })
  world.on('GET /api/mi/deep-dive/status', ({ query }) => {
    // Ids are compared as text: "4,7" becomes "4" and "7". A missing parameter gives one empty
    // text, which matches no run.
    const requestedRunIds = (query.get('ids') ?? '').split(',')
    const requestedRuns = diveRuns.filter(({ id }) => requestedRunIds.includes(String(id)))
    const countRunsByStatus = (expectedStatus: string) =>
      requestedRuns.filter(({ status }) => status === expectedStatus).length
    // Complete means that nothing is running any more, so cancelled runs don't block it; they are
    // counted as failed.
    return {
      status: countRunsByStatus('running') === 0 ? 'complete' : 'running',
      note: null,
      complete: countRunsByStatus('complete'),
      total: requestedRuns.length,
      failed: countRunsByStatus('cancelled'),
    }
  })
  // A dive without a company counts as 0, and so does a missing company in the query, so the two
  // match each other.
  world.on('GET /api/mi/deep-dive/results', ({ query }) => ({
    dives: dives.filter(
      ({ job_id, company_id }) =>
        job_id === Number(query.get('job_id')) &&
        (company_id ?? 0) === Number(query.get('company_id')),
    ),
  }))
  const managers = lists.all().find(({ title }) => title === LANDLORDS)
  // The position in this array picks the business: the first gets a general dive, the second one
  // with a focus.
  for (const [index, research_focus] of [null, 'Who makes decisions about roofs'].entries()) {
    const business = managers?.results[index]
    if (managers && business)
      addBusinessDeepDive(business, {
        job_id: managers.id,
        company_id: ownCompanyId,
        research_focus,
      })
  }

  world.on('POST /api/mi/import/preview', async ({ files }) => {
    const rows = await readBusinessRows(files('csv_file')[0])
    const headers = Object.keys(rows[0] ?? {})
    // Suggests a column for each field by comparing headers exactly with the known names. A header
    // "company" is suggested for the name. If several fit, the first in the file wins, and fields
    // without a match are left out for the user to choose.
    const auto_map = Object.fromEntries(
      Object.entries(COLUMNS).flatMap(([field, names]) => {
        const header = headers.find((name) => names.includes(name))
        return header ? [[field, header]] : []
      }),
    )
    return { total_rows: rows.length, headers, sample_rows: rows.slice(0, 5), auto_map }
  })
  world.on('POST /api/mi/import', async ({ files, form }) => {
    const file = files('csv_file')[0]
    const rows = await readBusinessRows(file)
    // Maps each field to a column header. Without a map this is an empty object, which the next
    // check refuses because it has no name column.
    const columns = JSON.parse(getJsonTextOrEmptyObject(form.get('column_map'))) as Record<
      string,
      string
    >
    if (!columns['name']) throw refuse(422, 'Choose the column with the names.')
    // Empty cells and unknown columns become null. Rows without a name are dropped, and the import
    // is refused if none are left.
    const results = rows
      .map((row): Business =>
        Object.fromEntries(
          Object.entries(columns).map(([field, column]) => [field, row[column] || null]),
        ),
      )
      .filter(({ name }) => name)
    if (results.length === 0) throw refuse(422, 'This column doesn’t have any names.')
    // Removes the extension: "clients.csv" becomes the list "clients".
    const title = file?.name.replace(/\.\w+$/, '') ?? 'Imported list'
    const list = lists.add({ title, query_text: title, results: assignBusinessIds(results) })
    startBusinessResearch(list)
    return { success: true, job_id: list.id }
  })

  world.use(dashboard).registerSection('market_intelligence', () => {
    const summaries = lists
      .all()
      .map(({ id, title, rows_found, results_enriched, updated_at, ...list }) => ({
        isOfCompetitors: list.search_mode === 'competitive',
        search: { id, title, rows_found, results_enriched, updated_at },
      }))
    // Splits the lists by search mode first and then cuts to five, so many lists of one kind can't
    // push out the other.
    return {
      lead_searches: summaries
        .flatMap((list) => (list.isOfCompetitors ? [] : list.search))
        .slice(0, 5),
      competitor_searches: summaries
        .flatMap((list) => (list.isOfCompetitors ? list.search : []))
        .slice(0, 5),
      research_documents: documents(),
    }
  })

  return {
    lists,
    saveBusinesses: saveBusinessesAsList,
    findBusiness: findBusinessAndList,
    changeBusiness,
    ownCompanyId,
    /**
     * Sets the function that returns the documents for the market research section of the
     * dashboard.
     */
    registerDocuments: (getDocuments: () => object[]) => {
      documents = getDocuments
    },
  }
}

/**
 * A form field can be absent or a file; both are treated as an empty object, so that parsing
 * doesn't fail.
 */
const getJsonTextOrEmptyObject = (value: FormDataEntryValue | null) =>
  typeof value === 'string' ? value : '{}'

const isBusinessResearched = ({ enrichment_stage }: Business) => enrichment_stage === 'complete'

/**
 * Names a sample list and finds it again for the sample deep dives. A sample lead contains the
 * same title as plain text, so changing it here alone would unlink that lead.
 */
const LANDLORDS = 'Landlords near the harbor'

/** Splits the address of a place on the map into street, city and state. */
function splitBusinessAddress({
  formatted_address,
  ...business
}: Business & Pick<Place, 'formatted_address'>): Business {
  // "12 Quay Street, Port Alder, OR" gives street, city and state. The business is spread
  // afterwards, so fields it already has take precedence over the split ones. Without an address
  // it is returned with just the formatted address removed.
  const [address, city, state] = formatted_address?.split(', ') ?? []
  return address ? { address, city: city ?? null, state: state ?? null, ...business } : business
}

interface SampleList extends Partial<List> {
  title: string
  updated_at: string
  found: readonly Business[]
}

function createSampleBusinessLists(): SampleList[] {
  const managers = findBusinesses('property managers')
  // A long list for trying out large results. The phone number is derived from the index: 0 gives
  // (555) 020-0000 and 1199 gives (555) 021-1199, so no two are equal.
  const imported = Array.from({ length: 1200 }, (_, index): Business => ({
    name: `Harbor County Business ${index + 1}`,
    city: 'Harrow Bay',
    state: 'OR',
    phone: `(555) 02${String(index).padStart(4, '0').slice(0, 1)}-${String(index).padStart(4, '0')}`,
    source: 'import',
  }))
  // One business with 200 team members. Each gets an id from its index, set after the spread so
  // that it replaces the one from the sample person and stays unique.
  const crowded = {
    ...addSampleResearchDetails({
      name: 'Old Cannery Lofts',
      city: 'Port Alder',
      state: 'OR',
      source: 'web',
    }),
    website: 'https://oldcannerylofts.example',
    team_members: Array.from({ length: 200 }, (_, index): Person => ({
      ...createSamplePerson(index),
      apollo_id: `apollo-crowd-${index}`,
    })),
  }
  // Covers the states a list can be in: researched, being researched, failed, and imported without
  // research. The list marked as being researched has no run yet; the first request for lists or
  // progress starts it. In the landlords list, the first business has its team members as JSON
  // text and the crowded one as an array, so readers must handle both forms.
  return [
    {
      title: 'Property managers in Port Alder',
      updated_at: dateTimeFromNow(-2, '15:10'),
      found: managers.map(addSampleResearchDetails),
    },
    {
      title: LANDLORDS,
      updated_at: dateTimeFromNow(-5, '10:40'),
      found: [
        ...managers.slice(0, 4).map((business, index) => ({
          ...addSampleResearchDetails(business),
          ...(index === 0 && {
            team_members: JSON.stringify(LOOKUPS),
            email: 'hugo@quayside.example',
          }),
        })),
        crowded,
      ],
    },
    {
      title: 'Restaurants with flat roofs',
      updated_at: dateTimeFromNow(-6, '09:05'),
      enrichment_status: 'enriching',
      found: findBusinesses('restaurants'),
    },
    {
      title: 'Harbor County directory',
      updated_at: dateTimeFromNow(-20, '12:00'),
      found: imported,
    },
    {
      title: 'Offices on Foundry Road',
      updated_at: dateTimeFromNow(-30, '12:00'),
      enrichment_status: 'failed',
      found: findBusinesses('offices'),
    },
    {
      title: 'Roofers within 20 miles',
      updated_at: dateTimeFromNow(-9, '11:00'),
      search_mode: 'competitive',
      found: findBusinesses('roofers').map(addSampleResearchDetails),
    },
  ]
}

/**
 * Shared by the preview and the import. Both refuse a missing or empty file here, so their callers
 * can count on at least one row.
 */
async function readBusinessRows(file: File | undefined) {
  if (!file) throw refuse(422, 'Choose a file first.')
  const rows = readCsvRecords(await extractFileText(file))
  if (rows.length === 0) throw refuse(422, 'There are no businesses in this file.')
  return rows
}

/**
 * Header names accepted for each field when suggesting a mapping. They are all lower case and
 * compared exactly, so a new spelling needs its own entry.
 */
const COLUMNS: Record<string, string[]> = {
  name: ['name', 'company', 'business', 'business name', 'company name'],
  website: ['website', 'url', 'web'],
  email: ['email', 'e-mail'],
  phone: ['phone', 'telephone', 'phone number'],
  address: ['address', 'street'],
  city: ['city', 'town'],
  state: ['state'],
  zip: ['zip', 'zip code', 'postal code'],
  type: ['type'],
  category: ['category', 'industry'],
  notes: ['notes', 'remarks'],
}
