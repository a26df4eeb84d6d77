/*
 * Defines the data of area comparisons and the requests that start, load, list and change them.
 * The readers describe the expected answers, and the exported types are derived from them, so a
 * changed reader changes its type as well. The form's raw text is split into places both for
 * checking and for sending, so the two can't disagree. Details of single areas are loaded
 * separately and pass through a shared limiter.
 */
import { createConcurrencyLimiter } from '../../../lib/createConcurrencyLimiter.ts'
import {
  flag,
  id,
  list,
  optional,
  number,
  oneOf,
  readAnyValue,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { marketRequest, idempotentRequest } from '../client.ts'
import { readBoundary } from './boundary.ts'

const readPlace = object({ label: text, description: text })

/**
 * A band without a percentage keeps its label, so the chart can still list it as unavailable.
 */
const readBand = object({ label: text, percent: optional(number) })
export type Band = Read<typeof readBand>

/**
 * Census data about the residents of a ZIP area. Fields that end with `_moe` contain the margin of
 * error.
 */
const readProfile = object({
  population: optional(number),
  population_moe: optional(number),
  median_age: optional(number),
  median_age_moe: optional(number),
  median_household_income: optional(number),
  income_moe: optional(number),
  age: list(readBand),
  income: list(readBand),
  occupation: list(readBand),
  estimate_period: text,
  limits: text,
  retrieved_at: text,
  source_urls: list(text),
})
export type Profile = Read<typeof readProfile>

/**
 * ZIPs use the same reader here and in `saved_zips`. The saved state is found by comparing the two
 * with `includes`, which needs equal types.
 */
const readZipArea = object({
  zip: textId,
  households: optional(number),
  older_housing_pct: optional(number),
  older_housing_units: optional(number),
  owner_occupied_pct: optional(number),
  single_family_pct: optional(number),
  place: optional(readPlace),
  profile: optional(readProfile),
})
export type ZipArea = Read<typeof readZipArea>

const readComparisonResult = object({
  areas: list(readZipArea),
  /** Only passed on to the assistant, so its format doesn't matter. */
  locations: readAnyValue,
  estimate_period: text,
  comparison_basis: text,
  warnings: list(text),
  limitations: text,
  source_url: text,
  boundary_source: text,
  retrieved_at: text,
})
export type ComparisonResult = Read<typeof readComparisonResult>

/** A comparison of the ZIP areas around one to five places. */
const readComparison = object({
  id,
  status: text,
  note: text,
  input: object({
    service: text,
    locations: list(text),
    radius_miles: number,
    focus: oneOf('older_homes', 'households'),
  }),
  saved_zips: list(textId),
  created_at: text,
  result: optional(readComparisonResult),
})
export type AreaComparison = Read<typeof readComparison>

const readDetails = object({
  place: optional(readPlace),
  profile: optional(readProfile),
  warnings: list(text),
  map: optional(readBoundary),
})
export type AreaDetails = Read<typeof readDetails>

/**
 * Holds what the user typed, before trimming and splitting. `target` may contain several places.
 */
export interface ComparisonForm {
  service: string
  target: string
  radius: number
  focus: 'older_homes' | 'households'
}

/**
 * The radius has to be one of the options that the form offers.
 */
export const NEW_COMPARISON: ComparisonForm = {
  service: '',
  target: '',
  radius: 15,
  focus: 'older_homes',
}

/**
 * The form's help and error texts also mention five places, so change them together with this.
 */
const MAX_PLACES = 5

/** Splits places at semicolons: "Grand Rapids, MI; ; 49503" contains two. */
export const splitPlaces = (text: string): string[] =>
  text
    .split(';')
    .map((place) => place.trim())
    .filter(Boolean)

/**
 * "49503; 49504" has two places and passes. A trailing semicolon doesn't count as another place,
 * so five ZIPs followed by ";" pass too.
 */
export const canStartAreaComparison = ({ service, target }: ComparisonForm): boolean => {
  const count = splitPlaces(target).length
  return service.trim() !== '' && count > 0 && count <= MAX_PLACES
}

/**
 * A status other than these two counts as finished, including one that isn't known here. Polling
 * and the progress display both depend on this.
 */
export const isComparisonRunning = ({ status }: Pick<AreaComparison, 'status'>): boolean =>
  status === 'queued' || status === 'running'

/** Request options for reading a comparison, which the service calls "research." */
const comparisonResponse = { read: object({ research: readComparison }) }

export async function loadAreaComparison(comparisonId: number, signal?: AbortSignal) {
  const { research } = await marketRequest(path`/api/mi/residential/${comparisonId}`, {
    signal,
    ...comparisonResponse,
  })
  return research
}

/**
 * The list uses the same reader as a single comparison, so its items have the same shape. The
 * answer is renamed to the `items` and `hasMore` that the paged list works with.
 */
export async function loadSavedAreaComparisons(company_id: number | null, page: number) {
  const { research, has_more } = await marketRequest('/api/mi/residential', {
    query: { page, company_id },
    read: object({ research: list(readComparison), has_more: flag }),
  })
  return { items: research, hasMore: has_more }
}

/**
 * Expects a form that passed `canStartAreaComparison`; it doesn't check the number of places
 * itself. The returned comparison may still be queued, so callers use its id to follow the
 * progress.
 */
export const requestAreaComparison = async (form: ComparisonForm, company_id: number | null) => {
  const { research } = await idempotentRequest.create(
    '/api/mi/residential',
    {
      service: form.service.trim(),
      locations: splitPlaces(form.target),
      radius_miles: form.radius,
      focus: form.focus,
      company_id,
    },
    { requestIdIn: 'body', ...comparisonResponse },
  )
  return research
}

/**
 * Sends the wanted state instead of "toggle", so repeating the same request doesn't undo it. The
 * answer is the whole list of saved ZIPs.
 */
export async function saveOrRemoveArea(comparisonId: number, zip: string, shouldSave: boolean) {
  const address = path`/api/mi/residential/${comparisonId}/areas`
  const answer = await idempotentRequest.update(
    address,
    { zip, saved: shouldSave },
    { read: object({ saved_zips: list(textId) }) },
  )
  return answer.saved_zips
}

/** Up to 20 areas load their details at once, so limit the number of parallel requests. */
const limitRequests = createConcurrencyLimiter(2)

/**
 * The limiter is shared by all cards: if 20 ask at once, two requests run and 18 wait for their
 * turn.
 */
export const loadAreaDetails = (
  comparisonId: number,
  zip: string,
  kind: 'overview' | 'all',
  signal: AbortSignal,
) =>
  limitRequests(async () => {
    // Don't send the request if the card was unmounted while it was waiting.
    signal.throwIfAborted()
    // For ZIP 49503, "overview" gives `area_details=49503` and `overview=1`, while "all" gives
    // just the first. Spreading false adds nothing.
    const query = { area_details: zip, ...(kind === 'overview' && { overview: 1 }) }
    // The address is the same as for loading the whole comparison. The query makes the service
    // answer with one `area` instead of `research`, hence the different reader.
    const { area } = await marketRequest(path`/api/mi/residential/${comparisonId}`, {
      query,
      signal,
      read: object({ area: readDetails }),
    })
    return area
  })
