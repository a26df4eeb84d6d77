import { toZonedDateTimeLocal } from '../../../src/lib/timeZones.ts'
import { paginate } from '../../world/paging.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import hostedSites, { type HostedSite } from './hostedSites.ts'

/**
 * Responds to a GET request for one section of a site: `section('overview', ({ site }) =>
 * overviewOf(site))`.
 */
type Read = (call: { site: HostedSite; query: URLSearchParams; origin: string }) => object
/**
 * Responds to a POST request that changes a site: `change('media.save', (values) => ({ record }))`.
 */
type Write<Values = Record<string, unknown>> = (values: Partial<Values>, site: HostedSite) => object

/**
 * The workspace of a hosted site. Each feature registers its own handlers: `section` for reading
 * data, `action` for a separate endpoint, and `change` for the endpoint that many changes share.
 */
export default function hostedWorkspace(world: World) {
  const { getSite } = world.use(hostedSites)
  const reads = new Map<string, Read>()
  const writes = new Map<string, Write>()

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
    section: (key: string, read: Read) => void reads.set(key, read),
    action: <Values>(name: string, write: Write<Values>) => void writes.set(name, write as Write),
    change: <Values>(name: string, write: Write<Values>) =>
      void writes.set(`change ${name}`, write as Write),
  }
}

/** These requests don't change the site, and have regular UUIDs as their IDs. */
const WITH_UUID = ['preview', 'connection-request']
const isUuid = (id: unknown) => /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/.test(String(id))

export const SITE_ZONE = 'America/New_York'

/** "2026-12-22 16:20:05" in the time zone of the hosted sites, which all their times use. */
export function siteTime(): string {
  const now = new Date()
  const time = toZonedDateTimeLocal(now, SITE_ZONE).replace('T', ' ')
  return `${time}:${now.toISOString().slice(17, 19)}`
}

interface Dated {
  created_at: string
}

/** Responds with a list of the workspace: filtered, sorted, and 20 rows at a time. */
export function createPagedList<Row extends Dated>(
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
 * Rejects a change that is based on an older version. The status is the same as for any other
 * rejection.
 */
export function refuseStaleHash(expected: unknown, hash: string): void {
  if (expected !== hash) throw refuse(422, 'This has changed on your site since you opened it.')
}
