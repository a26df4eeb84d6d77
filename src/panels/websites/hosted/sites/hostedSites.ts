import { createHttpClient } from '../../../../lib/http.ts'
import {
  dictionary,
  flag,
  id,
  list,
  optional,
  object,
  text,
  type Read,
} from '../../../../lib/read.ts'
import { createIdempotentClient } from '../../../../lib/retryIds.ts'
import { path } from '../../../../lib/urls.ts'

/** A website that the service hosts for the account. */
export type HostedSite = Read<typeof readSite>
const readSite = object({
  id,
  site_name: text,
  /** Address of the website, without a trailing slash. */
  site_url: text,
  /**
   * Address of the website's admin area. If it is empty, the area is at `/admin/` on the website.
   */
  site_admin_url: text,
  status: text,
  template_key: text,
  can_manage_connection: (value: unknown) => value !== false,
  has_admin_password: flag,
  password_reset_status: text,
})

/** A request for a new website. */
export type HostedSiteRequest = Read<typeof readRequest>
const readRequest = object({
  id,
  business_name: text,
  template_key: text,
  contact_email: text,
  form_notification_email: text,
  google_analytics_measurement_id: text,
  current_website_url: text,
  logo_original_name: text,
  status: text,
  /** Whether the request is still being processed. If this is null, it depends on `status`. */
  is_active: optional(flag),
})

export type Templates = Record<string, { label: string }>

const HOSTED_PATH = '/api/website-manager/qv-sites'

export const STARTER_DOWNLOAD = `${HOSTED_PATH}/starter-download`

const request = createHttpClient({
  base: HOSTED_PATH,
  errorMessageSources: ['error', 'message', 'firstFieldError'],
  fallbackMessage: 'Request failed',
})
const idempotentRequest = createIdempotentClient(request)

export const loadHostedSitesAndRequests = (signal?: AbortSignal) =>
  request('', {
    signal,
    read: object({
      templates: dictionary(object({ label: text })),
      sites: list(readSite),
      requests: list(readRequest),
    }),
    fallbackMessage: 'Failed to load Quorvin Sites',
  })

const ACTIVE_STATUSES = ['new', 'requested', 'pending', 'reviewing', 'contacted', 'provisioning']

export const isActiveRequest = ({ is_active, status }: HostedSiteRequest): boolean =>
  is_active ?? ACTIVE_STATUSES.includes(status.toLowerCase())

export const getTemplateLabel = (templates: Templates, key: string): string =>
  templates[key]?.label || key

export const NEW_SITE = {
  business_name: '',
  desired_url: '',
  current_website_url: '',
  contact_email: '',
  form_notification_email: '',
  google_analytics_measurement_id: '',
  business_profile: '',
  requested_pages: '',
  request_notes: '',
  template_key: 'local-service-pro',
  logo: null as File | null,
}
export type NewSite = typeof NEW_SITE

export async function requestNewWebsite({ logo, ...fields }: NewSite): Promise<void> {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields))
    form.set(name, name.endsWith('_url') ? normalizeSiteUrl(value) : value)
  if (logo) form.set('logo', logo)
  await idempotentRequest.create('/requests', { form })
}

/**
 * Completes a URL that the user has typed: "acme.example" becomes "https://acme.example". Anything
 * else is only trimmed.
 */
export function normalizeSiteUrl(input: string): string {
  const address = input.trim()
  return /^[a-z\d][a-z\d.-]+\.[a-z]{2,}(?:\/.*)?$/i.test(address) ? `https://${address}` : address
}

export const revealAdminPassword = (siteId: number): Promise<string> =>
  request(path`/${siteId}/admin-password`, {
    method: 'POST',
    read: object({ admin_password: text }),
    fallbackMessage: 'Could not reveal the admin password',
  }).then((answer) => answer.admin_password)

export const requestSitePasswordReset = (siteId: number) =>
  idempotentRequest.create(path`/${siteId}/password-reset-request`, {
    fallbackMessage: 'Could not request a new password',
  })
