import { toZonedDateTimeLocal } from '../../../src/lib/timeZones.ts'
import { paginate } from '../../world/paging.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import hostedSites, { type HostedSite } from './hostedSites.ts'

/**
 * Function that responds to GET requests for one section of a hosted site:
 * `registerSection('seo', ({ query }) => ({ items }))`.
 */
type ReadHandler = (call: { site: HostedSite; query: URLSearchParams; origin: string }) => object
/**
 * Function that responds to POST requests that change a hosted site:
 * `registerChange('media.save', (values) => ({ record }))`.
 */
type WriteHandler<Values = Record<string, unknown>> = (
  values: Partial<Values>,
  site: HostedSite,
) => object

/**
 * Endpoints for the workspace in which users manage a hosted site. Features register their own
 * handlers: `registerSection` for reading data, `registerAction` for a separate endpoint, and
 * `registerChange` for the endpoint that most changes share.
 */
export default function hostedWorkspace(world: World) {
  const { getSite } = world.use(hostedSites)
  const reads = new Map<string, ReadHandler>()
  const writes = new Map<string, WriteHandler>()

  const PATH = '/api/website-manager/qv-sites/:id/workspace/:action'
  world.on(`GET ${PATH}`, ({ params, query, request }) => {
    const read = reads.get(params.action)
    if (!read) throw refuse(404, 'This site doesn’t have this section.')
    const { origin } = new URL(request.url)
    return { success: true, data: read({ site: getSite(params.id), query, origin }) }
  })
  world.on(`POST ${PATH}`, ({ params, json }) => {
    const site = getSite(params.id, 'work')
    const { request_id: id, ...body } = json()
    const isNamed = WITH_UUID.includes(params.action)
      ? isUuid(id)
      : /^[\da-f]{32}$/.test(String(id))
    if (!isNamed) throw refuse(422, 'Give this request a name.')
    const isChange = params.action === 'change'
    const write = writes.get(isChange ? `change ${String(body['action'])}` : params.action)
    if (!write) throw refuse(404, 'This site can’t do that.')
    const values = isChange ? (body['values'] as Record<string, unknown>) : body
    return { success: true, data: write(values, site) }
  })

  return {
    registerSection: (key: string, read: ReadHandler) => void reads.set(key, read),
    registerAction: <Values>(name: string, write: WriteHandler<Values>) =>
      void writes.set(name, write as WriteHandler),
    registerChange: <Values>(name: string, write: WriteHandler<Values>) =>
      void writes.set(`change ${name}`, write as WriteHandler),
  }
}

/**
 * Requests to a hosted site that don't change it. Their request ID has to be a regular UUID with
 * hyphens, unlike that of all other requests.
 */
const WITH_UUID = ['preview', 'connection-request']
const isUuid = (id: unknown) => /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/.test(String(id))

export const SITE_ZONE = 'America/New_York'

/**
 * Returns the current time in the time zone of the hosted sites: "2026-12-22 16:20:05". All their
 * times use this format.
 */
export function getCurrentSiteTime(): string {
  const now = new Date()
  const time = toZonedDateTimeLocal(now, SITE_ZONE).replace('T', ' ')
  return `${time}:${now.toISOString().slice(17, 19)}`
}

interface Dated {
  created_at: string
}

/** Filters and sorts a list as the query asks, and returns one page of it, with up to 20 rows. */
export function getSearchResultsPage<Row extends Dated>(
  rows: readonly Row[],
  query: URLSearchParams,
  getTitle: (row: Row) => string,
) {
  const sort = query.get('sort') ?? 'newest'
  const matches = rows
    .filter((row) => matchesSearch(query, getTitle(row)))
    .toSorted((a, b) =>
      sort.startsWith('title')
        ? getTitle(a).localeCompare(getTitle(b)) * (sort === 'title_desc' ? -1 : 1)
        : b.created_at.localeCompare(a.created_at) * (sort === 'oldest' ? -1 : 1),
    )
  const { rows: items, pagination } = paginate(matches, query, 20)
  return { items, total: pagination.total, has_more: pagination.has_more }
}

/**
 * Rejects a change to a hosted site that is based on an older version of the content. The status is
 * 422, the same as for invalid values, and not 409.
 */
export function throwIfContentChanged(expectedHash: unknown, currentHash: string): void {
  if (expectedHash !== currentHash)
    throw refuse(422, 'This has changed on your site since you opened it.')
}
