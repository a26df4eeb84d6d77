/*
 * Keeps the table of connected websites and answers requests to list, open and disconnect them.
 * Two checks decide what a user sees and may do: the permission for each site, and whether the
 * session belongs to an administrator. The endpoint for a single site has three kinds of response,
 * chosen by the query: articles on the website, a page of the service’s own posts, or the
 * settings. The table of posts is looked up inside the handlers, because its own setup needs this
 * table.
 */
import { ACCOUNT } from '../../company/company.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import teamAccess from '../publishing/access.ts'
import { getOlderPostsResponse } from './olderPosts.ts'
import blogPosts, { countPostsByStatus, getPostsPage } from './posts.ts'

/** A WordPress site that the company has connected. */
export interface BlogSite {
  id: number
  site_name: string
  site_url: string
  content_format: 'gutenberg' | 'html'
  default_status: 'draft' | 'publish'
  company_context: string
  forbidden_claims: string
  sample_post_url: string
  featured_image_width: number
  featured_image_height: number
  /**
   * Style settings of the site. `blog_image` contains the style guidance for images of future
   * posts.
   */
  style_config: { blog_image?: object }
  wp_username: string
}

/** The company's websites that are connected for blog posts. */
export default function blogSites(world: World): Table<BlogSite> {
  const sites = world.table<BlogSite>({ item: 'website', blank: DEFAULT_FIELDS, sample: SAMPLE })
  const accessRules = world.use(teamAccess)
  const [roofing, gutters] = sites.all()
  // Access goes by position in SAMPLE, so swapping the two sites there would swap their
  // permissions.
  if (roofing) accessRules.grantAccess('wordpress_site', roofing.id, { 12: 'work' })
  if (gutters) accessRules.grantAccess('wordpress_site', gutters.id, { 12: 'view' })
  // A function, so that the session is checked on each request and not once during setup.
  const canManageConnections = () => isAdmin(world.use(session))

  world.on('GET /api/blog-manager/sites/list', () => {
    const posts = world.use(blogPosts)
    // A site with “view” stays in the list with can_work false; one without a permission is left
    // out.
    const visibleSites = sites
      .all()
      .filter(({ id }) => accessRules.getPermission('wordpress_site', id))
    return {
      sites: visibleSites.map((site) => ({
        id: site.id,
        site_name: site.site_name,
        site_url: site.site_url,
        content_format: site.content_format,
        default_status: site.default_status,
        ...countPostsByStatus(posts, site.id),
        can_manage_connection: canManageConnections(),
        can_work: accessRules.getPermission('wordpress_site', site.id) === 'work',
      })),
      can_manage_connection: canManageConnections(),
    }
  })

  world.on('GET /admin/blog-manager/sites/:id', ({ params, query }) => {
    const site = sites.get(params.id)
    // This test comes first, so a request with both a source and a page gets the website’s
    // articles.
    if (query.get('source') === 'wordpress') return getOlderPostsResponse(site, query)
    if (query.has('page') || query.has('per_page'))
      return getPostsPage(world.use(blogPosts), site.id, query)
    // Split off to keep the username out of the response.
    const { wp_username: _secret, ...settings } = site
    return { site: settings }
  })

  world.on('DELETE /admin/blog-manager/sites/:id', ({ params, json }) => {
    if (!canManageConnections()) throw refuse(403, 'An administrator manages website connections.')
    const { confirm_disconnect: isConfirmed, request_id: asked } = json()
    // Only a request with a request_id needs the confirmation, which must then be the boolean
    // true; the text “true” gives a 422.
    if (asked && isConfirmed !== true)
      throw refuse(422, 'Confirm that you want to delete the website.')
    // Read before the removal, because the response names the deleted site.
    const { id, site_name: name } = sites.get(params.id)
    sites.remove(id)
    const posts = world.use(blogPosts)
    // Posts refer to their site by id, so they would be left without one.
    for (const post of posts.all()) if (post.site_id === id) posts.remove(post.id)
    return { success: true, data: { id, site_name: name } }
  })
  return sites
}

/**
 * A newly connected site brings only its name, address and username; its other settings start from
 * here.
 */
const DEFAULT_FIELDS = {
  content_format: 'gutenberg',
  default_status: 'draft',
  company_context: '',
  forbidden_claims: '',
  sample_post_url: '',
  featured_image_width: 1200,
  featured_image_height: 630,
  style_config: {},
  wp_username: 'office',
} satisfies Partial<BlogSite>

const SAMPLE: Partial<BlogSite>[] = [
  {
    site_name: ACCOUNT.name,
    site_url: `https://${ACCOUNT.slug}.example`,
    company_context:
      'A family business that repairs and replaces roofs around the harbor. Plain language, no pressure.',
    forbidden_claims: 'Never promise a lifetime warranty.',
  },
  {
    site_name: 'Harbor Gutters',
    site_url: `https://gutters.${ACCOUNT.slug}.example`,
    content_format: 'html',
    default_status: 'publish',
  },
]
