import { toZonedDateTimeLocal } from '../../../src/lib/zones.ts'
import { pageOf } from '../../world/paging.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import hostedSites, { type HostedSite } from './hostedSites.ts'

/** Answers a GET for one section of a site: `section('overview', ({ site }) => overviewOf(site))`. */
type Read = (call: { site: HostedSite; query: URLSearchParams; origin: string }) => object
/** Answers a POST that changes a site: `change('media.save', (values) => ({ record }))`. */
type Write<Values = Record<string, unknown>> = (values: Partial<Values>, site: HostedSite) => object

/**
 * The workspace of a hosted site. Each feature registers its own handlers: `section` for what is read,
 * `action` for an address of its own, `change` for the address that many changes share.
 */
export default function hostedWorkspace(world: World) {
  const { siteOf } = world.use(hostedSites)
  const reads = new Map<string, Read>()
  const writes = new Map<string, Write>()

  const PATH = '/api/website-manager/qv-sites/:id/workspace/:action'
  world.on(`GET ${PATH}`, ({ params, query, request }) => {
    const read = reads.get(params.action)
    if (!read) throw refuse(404, 'This site doesn’t have this section.')
    const { origin } = new URL(request.url)
    return { success: true, data: read({ site: siteOf(params.id), query, origin }) }
  })
  world.on(`POST ${PATH}`, ({ params, json }) => {
    const site = siteOf(params.id, 'work')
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

/** What is read or asked for beside the site's own changes has the usual ids. */
const WITH_UUID = ['preview', 'connection-request']
const isUuid = (id: unknown) => /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/.test(String(id))

export const SITE_ZONE = 'America/New_York'

/** "2026-12-22 16:20:05" by the clock of the hosted sites, as they tell all their times. */
export function siteTime(): string {
  const now = new Date()
  const time = toZonedDateTimeLocal(now, SITE_ZONE).replace('T', ' ')
  return `${time}:${now.toISOString().slice(17, 19)}`
}

interface Dated {
  created_at: string
}

/** Answers a request for a list of the workspace: searched, sorted, and 20 rows at a time. */
export function pagedList<Row extends Dated>(
  rows: readonly Row[],
  query: URLSearchParams,
  titleOf: (row: Row) => string,
) {
  const sort = query.get('sort') ?? 'newest'
  const found = rows
    .filter((row) => matchesSearch(query, titleOf(row)))
    .toSorted((a, b) =>
      sort.startsWith('title')
        ? titleOf(a).localeCompare(titleOf(b)) * (sort === 'title_desc' ? -1 : 1)
        : b.created_at.localeCompare(a.created_at) * (sort === 'oldest' ? -1 : 1),
    )
  const { rows: items, pagination } = pageOf(found, query, 20)
  return { items, total: pagination.total, has_more: pagination.has_more }
}

/** Refuses a change that was based on an older version, with the status of any other refusal. */
export function refuseStaleHash(expected: unknown, hash: string): void {
  if (expected !== hash) throw refuse(422, 'This has changed on your site since you opened it.')
}
