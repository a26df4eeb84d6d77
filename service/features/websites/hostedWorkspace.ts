import { toZonedDateTimeLocal } from '../../../src/lib/zones.ts'
import { pageOf } from '../../world/paging.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import hostedSites, { type HostedSite } from './hostedSites.ts'

/** Answers what is read of a site: `section('media', ({ site, query }) => listed(images, query))`. */
type Read = (call: { site: HostedSite; query: URLSearchParams; origin: string }) => object
/** Answers what is written: `change('media.save', (values) => ({ record }))`. */
type Write<Values = Record<string, unknown>> = (values: Partial<Values>, site: HostedSite) => object

/** What can be read and written in the workspace of a hosted site; each feature adds its own. */
export default function hostedWorkspace(world: World) {
  const { siteOf } = world.use(hostedSites)
  const reads = new Map<string, Read>()
  const writes = new Map<string, Write>()

  const S = '/api/website-manager/qv-sites/:id/workspace/:action'
  world.on(`GET ${S}`, ({ params, query, request }) => {
    const read = reads.get(params.action)
    if (!read) throw refuse(404, 'This site has no such section.')
    const { origin } = new URL(request.url)
    return { success: true, data: read({ site: siteOf(params.id), query, origin }) }
  })
  world.on(`POST ${S}`, ({ params, json }) => {
    const site = siteOf(params.id, 'work')
    const { request_id: id, ...body } = json()
    if (!/^[\da-f]{32}$/.test(String(id))) throw refuse(422, 'Name this request.')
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

/** The page of a section that is asked for, searched and sorted. */
export function listed<Row extends Dated>(
  rows: readonly Row[],
  query: URLSearchParams,
  titleOf: (row: Row) => string,
) {
  const [by = 'newest'] = [query.get('sort') ?? undefined]
  const found = rows
    .filter((row) => matchesSearch(query, titleOf(row)))
    .toSorted((a, b) =>
      by.startsWith('title')
        ? titleOf(a).localeCompare(titleOf(b)) * (by === 'title_desc' ? -1 : 1)
        : b.created_at.localeCompare(a.created_at) * (by === 'oldest' ? -1 : 1),
    )
  const { rows: items, pagination } = pageOf(found, query, 20)
  return { items, total: pagination.total, has_more: pagination.has_more }
}

/** Refuses what was written over another version. */
export function refuseStaleHash(expected: unknown, hash: string): void {
  if (expected !== hash) throw refuse(409, 'This has changed on your site meanwhile.')
}
