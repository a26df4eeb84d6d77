import { createHttpClient } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import {
  dictionary,
  toObjectOrEmpty,
  list,
  number,
  oneOf,
  withDefault,
  object,
  toObjectList,
  text,
  textId,
  toTextOrEmpty,
  type Fields,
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

const readDocument = object({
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
export type SiteTemplate = Read<typeof readDocument>

export const siteSection = (
  section_type: string,
  heading: string,
  content_html = '',
  settings: Fields = {},
): SiteSection => ({ section_type, heading, content_html, settings, is_visible: 1 })

export function newSiteTemplate(base = 'qv-starter'): SiteTemplate {
  const isItServices = base === 'it-services'
  const services = isItServices
    ? ['Managed IT', 'Cybersecurity', 'Cloud & backup']
    : ['Service one', 'Service two', 'Service three']
  const descriptions = [
    'Describe the outcome you provide.',
    'Describe the work included.',
    'Describe the next step.',
  ]
  return readDocument({
    schema: 'qv_site_template_v1',
    key: `qv-design-${createUuid().slice(0, 8)}`,
    name: 'My website design',
    base,
    style: {},
    layouts: {
      home: [
        siteSection(
          'hero',
          isItServices
            ? 'Technology that works for your business'
            : 'Make a strong first impression',
          '<p>Explain who you help and what makes your business different.</p>',
        ),
        siteSection('services_grid', 'How we help', '', {
          items: services.map((title, index) => ({ title, text: descriptions[index] })),
        }),
        siteSection('text_image', 'A practical approach'),
        siteSection('faq', 'Your questions answered'),
        siteSection('cta', 'Let’s talk', '', {
          button_label: 'Contact us',
          button_url: '/contact',
        }),
      ],
      interior: [siteSection('hero', 'Page title'), siteSection('text', 'The details')],
      service: [
        siteSection('hero', 'Our services'),
        siteSection('text_image', 'How it works'),
        siteSection('cta', 'Get in touch'),
      ],
      contact: [siteSection('hero', 'Contact us'), siteSection('contact_form', 'Send a message')],
    },
    assets: {},
  })!
}

/** Converts typed text to HTML. Each line becomes a paragraph. */
export const textToHtml = (input: string): string =>
  input
    .split('\n')
    .map((line) => `<p>${escapeSiteText(line)}</p>`)
    .join('')

export function htmlToText(html: string): string {
  const lines = html.replace(/<\/p>\s*<p[^>]*>/gi, '\n').replace(/<[^>]+>/g, '')
  return lines.replaceAll('&quot;', '"').replaceAll('&lt;', '<').replaceAll('&amp;', '&')
}

export const escapeSiteText = (value: string): string =>
  value.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;')

const ITEM_NAMES: Readonly<Record<string, readonly [string, string]>> = {
  faq: ['q', 'a'],
  testimonials: ['name', 'quote'],
}

/**
 * Formats the items of a section for a text field, with one item per line: "Heading | description".
 */
export const formatSectionItemsAsText = (settings: Fields): string =>
  toObjectList(settings['items'])
    .map((item) =>
      [
        toTextOrEmpty(item['title'] || item['q'] || item['name']),
        toTextOrEmpty(item['text'] || item['a'] || item['quote']),
      ].join(' | '),
    )
    .join('\n')

export function parseSectionItems(sectionType: string, input: string): Fields[] {
  const [name, textField] = ITEM_NAMES[sectionType] ?? ['title', 'text']
  return parsePipeSeparatedLines(input).map(([first, second]) => ({
    [name]: first,
    [textField]: second,
  }))
}

export const formatOpeningHoursAsText = (settings: Fields): string =>
  Object.entries(toObjectOrEmpty(settings['hours']))
    .map(([day, hours]) => `${day} | ${toTextOrEmpty(hours)}`)
    .join('\n')

export const parseOpeningHours = (input: string): Fields =>
  Object.fromEntries(parsePipeSeparatedLines(input))

const parsePipeSeparatedLines = (input: string): [string, string][] =>
  input
    .split('\n')
    .filter((line) => line.trim())
    .map((line) => {
      const [first = '', ...rest] = line.split('|')
      return [first.trim(), rest.join('|').trim()]
    })

const request = createHttpClient({
  base: '/api/creatives/site-templates/',
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'The template could not be loaded.',
})
const idempotentRequest = createIdempotentClient(request, 'request_id')

const readListed = object({ template_key: textId, name: text, revision: number })

export async function loadSiteTemplates(signal: AbortSignal) {
  const { items } = await request('list', { signal, read: object({ items: list(readListed) }) })
  return items
}

const readStored = object({
  document: readDocument,
  revision: number,
  history: list(object({ revision: number, created_at: text })),
})

export type StoredTemplate = Read<typeof readStored>

export const loadSiteTemplate = (key: string, revision?: number) =>
  request('read', { query: { key, revision }, read: readStored })

export const saveSiteTemplate = (document: SiteTemplate, expected_revision: number) =>
  idempotentRequest.update('save', {
    json: { document, expected_revision },
    // Uploading the pictures can take minutes.
    timeoutMs: 300_000,
    read: object({ document: readDocument, revision: number, message: text }),
  })

export const getSiteTemplateExportUrl = (key: string): string =>
  `/api/creatives/site-templates/export?${new URLSearchParams({ key })}`
