/*
 * Lists the hosted websites that the user may see, takes requests for new ones, and handles their
 * admin passwords and a starter download. Handlers for a single site go through one function that
 * finds the site and checks the user's permission before anything is returned or changed. That
 * same function is handed to other features together with the table, so they share its rules.
 */
import { zipSync } from 'fflate'
import { getEmployeeEmail, PEOPLE } from '../../company/company.ts'
import { dateFromNow } from '../../company/dates.ts'
import { createDownloadResponse } from '../../world/download.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import teamAccess from '../publishing/access.ts'

/** A website that the service hosts for the account. */
export interface HostedSite {
  id: number
  site_name: string
  status: string
  template_key: string
  has_admin_password: boolean
  /**
   * Null until a reset is requested, then a text with the date of the request.
   */
  password_reset_status: string | null
}

interface SiteRequest {
  id: number
  business_name: string
  template_key: string
  contact_email: string
  form_notification_email: string
  google_analytics_measurement_id: string
  current_website_url: string
  requested_pages: string
  logo_original_name: string | null
  status: string
}

const TEMPLATES = {
  'local-service-pro': { label: 'Local Service Pro' },
  'corner-shop': { label: 'Corner Shop' },
  portfolio: { label: 'Portfolio' },
}

const PATH = '/api/website-manager/qv-sites'

export default function hostedSites(world: World): Table<HostedSite> & {
  /**
   * Returns a hosted site. Throws if the user can't see it, or if `access` is "work" and the user
   * can't change it.
   */
  getSite: (id: unknown, access?: 'view' | 'work') => HostedSite
} {
  const accessRules = world.use(teamAccess)
  const sites = world.table<HostedSite>({
    item: 'website',
    sample: [
      {
        site_name: 'Storm Damage Help',
        status: 'live',
        template_key: 'local-service-pro',
        has_admin_password: true,
        password_reset_status: null,
      },
    ],
  })
  const [office] = PEOPLE
  const requests = world.table<SiteRequest>({
    item: 'request',
    blank: { status: 'new', logo_original_name: null },
    check: {
      // Returns the message for a missing or blank name, and false if the name is fine.
      business_name: (name) => !name?.trim() && 'Business name and contact email are required.',
    },
    sample: [
      {
        business_name: 'Brightwater Solar',
        template_key: 'portfolio',
        contact_email: getEmployeeEmail(office),
        current_website_url: 'https://solar.brightwater.example',
        requested_pages: 'Home, Prices, Our roofs, Contact',
        status: 'provisioning',
      },
    ],
  })

  // Asks for view access unless told otherwise, so handlers that change something have to pass
  // "work".
  function getAccessibleSite(id: unknown, requiredAccess: 'view' | 'work' = 'view') {
    const site = sites.get(id)
    const permission = accessRules.getPermission('qv_site', site.id)
    // A user without any permission gets a 404, as if the site didn't exist. The 403 below is for
    // users who can see the site but not change it.
    if (!permission) throw refuse(404, 'This website no longer exists.')
    if (requiredAccess === 'work' && permission !== 'work')
      throw refuse(403, 'Ask an administrator for Work access to make changes.')
    return site
  }

  world.on(`GET ${PATH}`, ({ request }) => {
    // Links are built from the address of the request, so they lead back to the host that the user
    // is on.
    const { origin } = new URL(request.url)
    return {
      success: true,
      templates: TEMPLATES,
      sites: sites
        .all()
        .filter(({ id }) => accessRules.getPermission('qv_site', id))
        .map((site) => ({
          ...site,
          site_url: `${origin}/site/${site.id}`,
          site_admin_url: `${origin}/site/${site.id}/admin/`,
          can_manage_connection: accessRules.getPermission('qv_site', site.id) === 'work',
        })),
      requests: requests.all(),
    }
  })

  world.on(`POST ${PATH}/requests`, ({ json }) => {
    // The logo file itself isn't stored. It is taken out of the request, and just its name is
    // kept, or null if none was sent.
    const { logo, ...request } = json<SiteRequest & { logo: File }>()
    return {
      success: true,
      request: requests.add({ ...request, logo_original_name: logo?.name ?? null }),
    }
  })

  world.on(`POST ${PATH}/:id/admin-password`, ({ params }) => {
    // Called for its check alone: it throws before the response is built if the user lacks Work
    // access.
    getAccessibleSite(params.id, 'work')
    return { success: true, admin_password: `harbor-slate-${params.id}` }
  })

  world.on(`POST ${PATH}/:id/password-reset-request`, ({ params }) => {
    // The access check runs while the arguments are evaluated, so a refusal leaves the site
    // unchanged.
    sites.change(getAccessibleSite(params.id, 'work').id, {
      password_reset_status: `requested on ${dateFromNow(0)}`,
    })
  })

  world.on(`GET ${PATH}/starter-download`, () => {
    const readme = new TextEncoder().encode('Put these files where your website lives.')
    const starter = new Uint8Array(zipSync({ 'READ ME.txt': readme }))
    return createDownloadResponse(
      new File([starter], 'clean-starter.zip', { type: 'application/zip' }),
    )
  })
  // The table's own methods don't check permissions. Code that acts for a user should call
  // `getSite`.
  return { ...sites, getSite: getAccessibleSite }
}
