/*
 * Registers the endpoints that test, add and change a WordPress connection, working on the table
 * of sites that blogSites owns. Testing and adding share one validation, which first requires an
 * administrator and then judges the address and login by their form alone; no website is
 * contacted. Adding stores the normalized address that the validation returns.
 */
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import blogSites, { type BlogSite } from './sites.ts'

/**
 * The URL of a WordPress site, and the username and application password with which the service
 * signs in there.
 */
interface Connection {
  site_name: string
  site_url: string
  wp_username: string
  wp_app_password: string
}

/**
 * Whitespace after each group is optional, so “abcd efgh ijkl mnop” and the same 16 characters in
 * one piece both pass, while 15 characters don’t.
 */
const PASSWORD = /^(?:[a-z\d]{4}\s?){4,6}$/i

/**
 * Endpoints for connecting WordPress sites and changing their settings. Any password that consists
 * of four to six groups of four letters or digits is accepted.
 */
export default function blogConnections(world: World) {
  const sites = world.use(blogSites)
  const requireAdmin = () => {
    if (!isAdmin(world.use(session)))
      throw refuse(403, 'An administrator manages website connections.')
  }
  function validateWordPressLoginAndGetUrl({
    site_url: address = '',
    wp_username,
    wp_app_password = '',
  }: Partial<Connection>) {
    requireAdmin()
    // An address typed without a scheme gets https, because URL.canParse rejects a bare host name.
    const written = /^https?:\/\//i.test(address.trim())
      ? address.trim()
      : `https://${address.trim()}`
    // The dot rule turns away hosts such as “localhost”. An empty address has become a bare scheme
    // by now, which doesn’t parse.
    if (!URL.canParse(written) || !new URL(written).hostname.includes('.'))
      throw refuse(422, 'We couldn’t find a website at this address.')
    if (!wp_username?.trim() || !PASSWORD.test(wp_app_password.trim()))
      throw refuse(422, 'WordPress rejected this username and application password.')
    // Without its trailing slash, an address equals the same one typed without it, which the
    // duplicate check relies on.
    return written.replace(/\/$/, '')
  }

  world.on('POST /admin/blog-manager/test-connection', ({ json }) => {
    validateWordPressLoginAndGetUrl(json<Connection>())
  })
  world.on('POST /admin/blog-manager/sites', ({ json }) => {
    const { site_name = '', wp_username = '', ...rest } = json<Connection>()
    const site_url = validateWordPressLoginAndGetUrl({ ...rest, wp_username })
    if (!site_name.trim()) throw refuse(422, 'Give this site a name.')
    if (sites.all().some((site) => site.site_url === site_url))
      throw refuse(409, 'This website is already connected.')
    // The password served the validation only and isn’t stored.
    sites.add({ site_name: site_name.trim(), site_url, wp_username })
  })
  world.on('PATCH /admin/blog-manager/sites/:id', ({ params, json }) => {
    requireAdmin()
    const { id, style_config } = sites.get(params.id)
    const {
      blog_image_options: images,
      wp_app_password: password,
      ...given
    } = json<BlogSite & { blog_image_options: object; wp_app_password: string }>()
    if (password && !PASSWORD.test(password))
      throw refuse(422, 'WordPress rejected this application password.')
    // Split off so that a request can’t change the address or username of a site.
    const { site_url: _fixed, wp_username: _kept, ...settings } = given
    sites.change(id, {
      ...settings,
      ...(images && { style_config: { ...style_config, blog_image: images } }),
    })
  })
}
