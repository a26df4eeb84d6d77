/*
 * Keeps the pages, articles and events of a hosted site in one table and tells them apart by
 * `kind`. The registered sections read this table for lists, single records, counts and the
 * activity log, and `GET /site/:id` turns its published records into HTML through
 * `renderContentHtml`. The default export returns the table itself, so the editor changes the same
 * records that these endpoints read. `addContentHash` gives a reader the hash that a later save
 * has to send back.
 */
import { createHash } from 'node:crypto'
import { dateFromNow } from '../../company/dates.ts'
import { escapeXml } from '../../company/xml.ts'
import type { World } from '../../world/world.ts'
import hostedForms from './hostedForms.ts'
import hostedMedia from './hostedMedia.ts'
import hostedPublishing from './hostedPublishing.ts'
import hostedSites from './hostedSites.ts'
import hostedWorkspace, {
  getSearchResultsPage,
  SITE_ZONE,
  getCurrentSiteTime,
} from './hostedWorkspace.ts'

export type ContentKind = 'pages' | 'blog' | 'events'

/** A page, an article or an event of a hosted site. */
export interface SiteContent {
  id: number
  kind: ContentKind
  title: string
  slug: string
  status: 'draft' | 'published' | 'cancelled'
  /** Content of a page or article as HTML. Events have a `description_html` instead. */
  content_html: string
  description_html: string
  /**
   * Loosely typed for storage. `renderContentHtml` reads the entries as `Section`.
   */
  sections: object[]
  details: Record<string, unknown>
  /**
   * A draft that has this date counts as a scheduled post in the overview.
   */
  published_at: string | null
  /**
   * Text with the date first, such as `2030-05-03 18:30:00`, so that comparing strings compares
   * times.
   */
  starts_at: string | null
  ends_at: string | null
  venue: string
  /** Title that search engines show for this page, article or event. Defaults to `title`. */
  seo_title: string
  meta_description: string
  created_at: string
  updated_at: string
}

/** Endpoints for the pages, articles and events of a hosted site. */
export default function hostedContent(world: World) {
  const { registerSection, registerAction } = world.use(hostedWorkspace)
  const { getSite } = world.use(hostedSites)
  const content = world.table<SiteContent>({
    item: 'record',
    blank: createDefaultContentFields,
    sample: SAMPLE.map(addSampleTimestamps),
  })
  const getContentOfKind = (kind: ContentKind) =>
    content.all().filter((record) => record.kind === kind)

  // With an `id` in the query, the answer is one record and its hash. Without it, the answer is a
  // page of search results in which the search looks at the title.
  for (const kind of ['pages', 'blog', 'events'] as const)
    registerSection(kind, ({ query }) =>
      query.has('id')
        ? { record: addContentHash(content.get(query.get('id'))) }
        : getSearchResultsPage(getContentOfKind(kind), query, ({ title }) => title),
    )

  // An event of today still counts as upcoming, whatever its hour: `2030-05-03 18:30:00` is
  // greater than its own prefix `2030-05-03`. An event without a start becomes an empty string,
  // which sorts before every date and drops out.
  registerSection('overview', () => ({
    counts: {
      pages: getContentOfKind('pages').length,
      blog: getContentOfKind('blog').length,
      events: getContentOfKind('events').length,
      media: world.use(hostedMedia).all().length,
      forms: world.use(hostedForms).all().length,
    },
    scheduled_posts: getContentOfKind('blog').filter(
      ({ status, published_at }) => status === 'draft' && published_at,
    ),
    upcoming_events: getContentOfKind('events').filter(
      ({ starts_at }) => (starts_at ?? '') >= dateFromNow(0),
    ),
    recent_drafts: world.use(hostedPublishing).all(),
    ai: { state: isConnected ? 'active' : 'none' },
    timezone: SITE_ZONE,
  }))
  registerSection('templates', () => ({ active: 'Local Service Pro' }))
  // There is no separate log. Each record yields one entry from its latest `updated_at`, so a
  // second save moves the entry instead of adding another. The search looks at the whole summary,
  // not just at the title.
  registerSection('activity', ({ query }) =>
    getSearchResultsPage(
      content.all().map(({ id, title, updated_at }) => ({
        id,
        summary: `“${title}” was saved`,
        created_at: updated_at,
      })),
      query,
      ({ summary }) => summary,
    ),
  )

  // The `overview` callback above reads this variable. That works because the callback runs for a
  // request, after this line has been executed. The value belongs to one world and starts as
  // connected.
  let isConnected = true
  registerAction('pair-code', () => ({ code: '4821-7730' }))
  registerAction('disconnect', () => {
    isConnected = false
    return {}
  })

  const connectionRequests: object[] = []
  registerSection('connection', () => ({ requests: connectionRequests }))
  registerAction<{ kind: string; message: string }>('connection-request', ({ kind, message }) => {
    const id = world.nextId()
    // The newest request goes to the front, and the `connection` section hands out the list in
    // this order.
    connectionRequests.unshift({ id, kind, message, status: 'pending', created_at: dateFromNow(0) })
    return { request_id: id }
  })

  world.on('GET /site/:id', ({ params }) => {
    const site = getSite(params.id)
    // Records of all three kinds end up in one document. Drafts and cancelled events are left out.
    const pages = content.all().filter(({ status }) => status === 'published')
    const body = pages
      .map((page) => `<h2>${escapeXml(page.title)}</h2>${renderContentHtml(page)}`)
      .join('\n')
    return new Response(
      `<!doctype html><title>${site.site_name}</title><h1>${site.site_name}</h1>${body}`,
      {
        headers: { 'Content-Type': 'text/html; charset=utf-8' },
      },
    )
  })
  return content
}

/** Renders a page, an article or an event of a hosted site as its visitors see it. */
export function renderContentHtml(record: SiteContent): string {
  // The fallback matters for previews, whose record comes straight from a request and may lack
  // sections.
  const contentSections = (record.sections ?? []) as Section[]
  // Only the number 0 hides a section. One without `is_visible` is shown.
  const visibleSections = contentSections
    .filter(({ is_visible }) => is_visible !== 0)
    .map(({ heading, content_html, settings }) => {
      // Sections may come without settings, or with only some of them. These defaults let the next
      // step treat a single image and a gallery alike.
      const { image_url = '', image_alt = '', images = [] } = settings ?? {}
      // The single image comes first, then the gallery in its own order. Entries without an
      // address are dropped, so an `image_url` of '' leaves no broken picture. One `image_url` and
      // two gallery images give three tags.
      const pictures = [{ url: image_url, alt: image_alt }, ...images]
        .filter(({ url }) => url)
        .map(({ url, alt = '' }) => `<img src="${escapeXml(url)}" alt="${escapeXml(alt)}">`)
      // The heading is plain text and needs escaping, while `content_html` is already markup and
      // would show its tags if it were escaped.
      return `<h3>${escapeXml(heading)}</h3>${pictures.join('')}${content_html}`
    })
  // `||` rather than `??`, because events have an empty `content_html` by default and must fall
  // through to their description.
  return [record.content_html || record.description_html || '', ...visibleSections].join('')
}

interface Section {
  heading: string
  content_html: string
  settings?: { image_url?: string; image_alt?: string; images?: { url: string; alt?: string }[] }
  is_visible: number
}

/**
 * Adds a hash of the content to a page, article or event. A save that is based on another hash is
 * rejected, because someone else has changed the content in the meantime.
 */
export const addContentHash = (record: SiteContent) => ({
  ...record,
  content_hash: createHash('md5').update(JSON.stringify(record)).digest('hex'),
})

/**
 * A function instead of a constant, so that each call reads the clock again and creates its own
 * `sections` and `details`. Shared ones could carry a change from one record to another.
 */
const createDefaultContentFields = (): Partial<SiteContent> => ({
  slug: '',
  status: 'published',
  content_html: '',
  description_html: '',
  sections: [],
  details: {},
  published_at: null,
  starts_at: null,
  ends_at: null,
  venue: '',
  seo_title: '',
  meta_description: '',
  created_at: getCurrentSiteTime(),
  updated_at: getCurrentSiteTime(),
})

/**
 * The timestamps come after the spread and win over any in the sample. The activity list therefore
 * shows the samples as saved four days ago.
 */
const addSampleTimestamps = (record: Partial<SiteContent>) => ({
  ...record,
  created_at: `${dateFromNow(-60)} 09:00:00`,
  updated_at: `${dateFromNow(-4)} 14:30:00`,
})

/**
 * The dates in here are worked out once, when the module loads, and lie relative to that day. The
 * draft article is dated six days ahead, which makes it a scheduled post, and the event eighteen
 * days ahead, which makes it an upcoming one. The gallery of the home page has `is_visible: 0` and
 * so stays out of the rendered page.
 */
const SAMPLE: Partial<SiteContent>[] = [
  {
    kind: 'pages',
    title: 'Home',
    slug: 'home',
    sections: [
      {
        id: 1,
        section_type: 'hero',
        heading: 'Storm damage? We’ll come tonight.',
        content_html: '<p>A dry home by morning, and the paperwork for your insurer.</p>',
        settings: { image_url: '', image_alt: '', overlay: 40 },
        is_visible: 1,
      },
      {
        id: 2,
        section_type: 'html',
        heading: 'Three steps',
        content_html:
          '<style>.steps{display:flex}</style><div class="steps"><h3>Call us</h3><p>Day and night.</p><p>Ask for <a href="/site/first-steps">the first steps</a>.</p></div>',
        settings: {},
        is_visible: 1,
      },
      {
        id: 3,
        section_type: 'gallery',
        heading: 'Finished roofs',
        content_html: '',
        settings: { images: [], columns: 3 },
        is_visible: 0,
      },
    ],
  },
  { kind: 'pages', title: 'First steps after a storm', slug: 'first-steps' },
  { kind: 'pages', title: 'Finished roofs', slug: 'finished-roofs' },
  { kind: 'pages', title: 'Contact', slug: 'contact' },
  {
    kind: 'blog',
    title: 'The first hour after the storm',
    slug: 'first-hour',
    content_html:
      '<p class="lead">Stay off the roof. Call us at <a href="tel:+15550100112">(555) 010-0112</a> and put a bucket under the leak.</p><iframe src="https://maps.example/harbor" title="The way to us"></iframe>',
    published_at: `${dateFromNow(-12)} 08:00:00`,
  },
  {
    kind: 'blog',
    title: 'What your insurer needs to see',
    slug: 'insurer',
    status: 'draft',
    content_html: '<p>Photos from the ground with the date, taken before you clean up.</p>',
    published_at: `${dateFromNow(6)} 08:00:00`,
  },
  {
    kind: 'events',
    title: 'Evening on storm-proof roofs',
    slug: 'storm-proof',
    description_html: '<p>We’ll show you what really holds up in a storm.</p>',
    starts_at: `${dateFromNow(18)} 18:30:00`,
    ends_at: `${dateFromNow(18)} 20:00:00`,
    venue: 'The workshop, Harbor Street',
  },
]
