import { createHttpClient } from '../../../lib/http.ts'
import {
  dictionary,
  toObjectOrEmpty,
  list,
  number,
  oneOf,
  withDefault,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'

export const SITE_TEMPLATE_BASES = [
  'qv-starter',
  'it-services',
  'local-service-pro',
  'modern-studio',
  'professional-practice',
  'product-showcase',
  'community-events',
]

export const SITE_SECTION_TYPES = [
  'hero',
  'text',
  'text_image',
  'services_grid',
  'gallery',
  'testimonials',
  'faq',
  'cta',
  'contact_form',
  'map',
  'hours',
  'blog_list',
  'events_list',
]

const readSection = object({
  section_type: withDefault(text, 'text'),
  heading: text,
  content_html: text,
  settings: (value: unknown) => toObjectOrEmpty(value),
  is_visible: withDefault(number, 1),
})

export type SiteSection = Read<typeof readSection>

const HEADERS = ['logo_left_nav_right', 'centered_logo', 'minimal'] as const
const FOOTERS = ['contact_social', 'simple_centered', 'columns', 'sitemap'] as const
const FONTS = ['Lato', 'Arial', 'Georgia', 'system-ui'] as const
export const SITE_CHOICES = { header: HEADERS, footer: FOOTERS, font: FONTS }

/**
 * Labels for those keys of site templates, such as "faq", whose label can't be derived from the key
 * itself.
 */
const LABELS: Readonly<Record<string, string>> = {
  'qv-starter': 'QV starter',
  'it-services': 'IT services',
  text_image: 'Text and image',
  faq: 'FAQ',
  cta: 'Call to action',
  logo_left_nav_right: 'Logo left, menu right',
  contact_social: 'Contact and social',
  simple_centered: 'Simple, centered',
}

/** Returns the label for a key of a site template. Example: "Text and image" for "text_image". */
export const formatKeyAsLabel = (key: string): string =>
  LABELS[key] ?? key.charAt(0).toUpperCase() + key.slice(1).replaceAll(/[-_]/g, ' ')

/** Converts keys to options for a select field. */
export const toSelectOptions = <Key extends string>(keys: readonly Key[]) =>
  keys.map((value) => ({ value, label: formatKeyAsLabel(value) }))

export const readSiteTemplate = object({
  schema: text,
  /** ID of the site template. It stays the same in all versions. */
  key: textId,
  name: text,
  base: text,
  style: object({
    primary: withDefault(text, '#28213f'),
    accent: withDefault(text, '#f78026'),
    background: withDefault(text, '#ffffff'),
    text: withDefault(text, '#262234'),
    font: oneOf(...FONTS),
    radius: withDefault(number, 5),
    width: withDefault(number, 1200),
    header: oneOf(...HEADERS),
    footer: oneOf(...FOOTERS),
  }),
  layouts: dictionary(list(readSection)),
  /** Pictures as Base64, by the key that sections refer to. */
  assets: dictionary(object({ base64: text, alt: text })),
})

/** A template for hosted websites, with all of its pages. */
export type SiteTemplate = Read<typeof readSiteTemplate>

const request = createHttpClient({
  base: '/api/creatives/site-templates/',
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'The template could not be loaded.',
})
const idempotentRequest = createIdempotentClient(request, 'request_id')

const readListedTemplate = object({ template_key: textId, name: text, revision: number })

export async function loadSiteTemplates(signal: AbortSignal) {
  const { items } = await request('list', {
    signal,
    read: object({ items: list(readListedTemplate) }),
  })
  return items
}

const readStoredTemplate = object({
  document: readSiteTemplate,
  revision: number,
  history: list(object({ revision: number, created_at: text })),
})

export type StoredTemplate = Read<typeof readStoredTemplate>

export const loadSiteTemplate = (key: string, revision?: number) =>
  request('read', { query: { key, revision }, read: readStoredTemplate })

export const saveSiteTemplate = (document: SiteTemplate, expected_revision: number) =>
  idempotentRequest.update('save', {
    json: { document, expected_revision },
    // Uploading the pictures can take minutes.
    timeoutMs: 300_000,
    read: object({ document: readSiteTemplate, revision: number, message: text }),
  })

export const getSiteTemplateExportUrl = (key: string): string =>
  `/api/creatives/site-templates/export?${new URLSearchParams({ key })}`
