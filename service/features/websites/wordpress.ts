import type { Call } from '../../world/call.ts'
import { refuse, type World } from '../../world/world.ts'
import blogSites from '../blog/sites.ts'
import teamAccess from '../publishing/access.ts'

/** What a write on a site came to, once the service has looked there. */
interface Outcome {
  response: string
  result?: object
}

/**
 * The company's WordPress sites as the service finds them. Pages and events are looked after in files
 * of their own: `siteOf(params.id)` is for reading, `siteOf(params.id, 'work')` for changes.
 */
export default function wordpress(world: World) {
  const sites = world.use(blogSites)
  const access = world.use(teamAccess)
  const [roofing] = sites.all()

  function siteOf(id: unknown, wanted: 'view' | 'work' = 'view') {
    const site = sites.get(id)
    const permission = access.permission('wordpress_site', site.id)
    if (!permission) throw refuse(404, 'This website no longer exists.')
    if (wanted === 'work' && permission !== 'work')
      throw refuse(403, 'Ask an administrator for Work access to make changes.')
    return site
  }

  const hasEvents = (id: number) => id === roofing?.id

  /** Makes something on a site. Of a title that holds "partial" only a part. */
  function make({ request }: Pick<Call, 'request'>, title: string, work: () => Outcome) {
    if (!request.headers.get('x-client-request-id')) throw refuse(422, 'Give this request a name.')
    const { response, result } = work()
    const isPart = /\bpartial\b/i.test(title)
    const status = isPart ? 'partial' : 'succeeded'
    return {
      success: !isPart,
      // Which part there is says the result alone.
      ...(!isPart && { status }),
      response: isPart ? 'The website accepted only part of this.' : response,
      result: { status, ...result },
    }
  }

  world.on('GET /api/website-manager/wordpress/sites/:id/capabilities', ({ params }) => ({
    success: true,
    capabilities: {
      cache_ttl_minutes: 10,
      events: {
        available: hasEvents(siteOf(params.id).id),
        install_url: 'https://wordpress.org/plugins/the-events-calendar/',
      },
    },
  }))
  return { siteOf, hasEvents, make, timezone: 'America/New_York' }
}
