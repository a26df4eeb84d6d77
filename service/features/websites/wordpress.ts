import type { Call } from '../../world/call.ts'
import { refuse, type World } from '../../world/world.ts'
import blogSites from '../blog/sites.ts'
import teamAccess from '../publishing/access.ts'

/** Result of a change to a website: a message for the user, and details for the app. */
interface Outcome {
  response: string
  result?: object
}

/**
 * Endpoints for the company's WordPress sites. Their pages and events are in separate files. Use
 * `getSite(params.id)` for reading, and `getSite(params.id, 'work')` for changes.
 */
export default function wordpress(world: World) {
  const sites = world.use(blogSites)
  const accessRules = world.use(teamAccess)
  const [roofing] = sites.all()

  function getAccessibleSite(id: unknown, requiredAccess: 'view' | 'work' = 'view') {
    const site = sites.get(id)
    const permission = accessRules.getPermission('wordpress_site', site.id)
    if (!permission) throw refuse(404, 'This website no longer exists.')
    if (requiredAccess === 'work' && permission !== 'work')
      throw refuse(403, 'Ask an administrator for Work access to make changes.')
    return site
  }

  const hasEventsPlugin = (siteId: number) => siteId === roofing?.id

  /**
   * Calls `work` to change a site, and returns the response for the app. To simulate a change that
   * only partly succeeds, use a title that contains the word "partial".
   */
  function changeSiteAndGetResponse(
    { request }: Pick<Call, 'request'>,
    title: string,
    changeSite: () => Outcome,
  ) {
    if (!request.headers.get('x-client-request-id')) throw refuse(422, 'Give this request a name.')
    const { response, result } = changeSite()
    const isPart = /\bpartial\b/i.test(title)
    const status = isPart ? 'partial' : 'succeeded'
    return {
      success: !isPart,
      // If a change has only partly succeeded, the response contains `status` only inside `result`.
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
        available: hasEventsPlugin(getAccessibleSite(params.id).id),
        install_url: 'https://wordpress.org/plugins/the-events-calendar/',
      },
    },
  }))
  return {
    getSite: getAccessibleSite,
    hasEventsPlugin,
    runOperation: changeSiteAndGetResponse,
    timezone: 'America/New_York',
  }
}
