/*
 * Keeps the pages of WordPress sites, fills two sites with sample pages, and answers requests to
 * list, create and copy pages. Each handler first finds the site through the WordPress feature,
 * asking for Work access if it adds something. Input is validated before `runOperation` is called,
 * and the pages are added in the callback that it receives. New and copied pages share one helper,
 * which sets the status that the user chose.
 */
import { dateFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import blogSites from '../blog/sites.ts'
import wordpress from './wordpress.ts'

/** A page of a WordPress site. */
export interface SitePage {
  id: number
  site_id: number
  title: string
  slug: string
  status: string
  modified: string
  /** Name of the page builder with which the page was created. Null if none was used. */
  builder: string | null
}

interface NewPage {
  title: string
  brief: string
  location: string
  status: string
  add_to_menu: string
  menu_id: string
  image: File
}

interface CloneRequest {
  source_page_id: number
  locations: string[]
  status: string
  add_to_menu: boolean
  menu_id: number
  allow_builder_fresh_page: boolean
}

/**
 * Offered for the first sample site alone; for others, the list is empty and a warning is sent
 * instead.
 */
export const MENUS = [
  { id: 3, name: 'Main menu', slug: 'main' },
  { id: 4, name: 'Footer', slug: 'footer' },
]

export default function sitePages(world: World): Table<SitePage> {
  const { getSite, runOperation } = world.use(wordpress)
  const pages = world.table<SitePage>({
    item: 'page',
    // Latest change first. Pages changed at the same moment are ordered by ID, with the higher one
    // first, so the order stays stable between requests.
    sort: (a, b) => b.modified.localeCompare(a.modified) || b.id - a.id,
  })
  // Either site can be missing if there are fewer than two, which is why the sample pages below
  // are added conditionally.
  const [roofing, gutters] = world.use(blogSites).all()
  // The status follows from the age: pages older than 200 days are drafts, and the rest are
  // published.
  const createPage = (
    siteId: number,
    title: string,
    daysAgo: number,
    builder: string | null = null,
  ) =>
    pages.add({
      site_id: siteId,
      title,
      slug: toSlug(title),
      status: daysAgo > 200 ? 'draft' : 'publish',
      modified: `${dateFromNow(-daysAgo)}T10:00:00`,
      builder,
    })
  // Spaces the pages five days apart. Index 39 is 198 days old and still published, while index 40
  // is 203 days old, so the last four of the 44 titles are drafts.
  if (roofing)
    for (const [index, title] of TITLES.entries()) createPage(roofing.id, title, 3 + index * 5)
  // The one sample page made with a page builder, which leads to the confirmation step when it is
  // copied.
  if (roofing) createPage(roofing.id, 'Roof check landing page', 2, 'Blockwright')
  if (gutters)
    for (const title of ['Home', 'Gutter cleaning', 'Contact']) createPage(gutters.id, title, 30)

  const PATH = '/api/website-manager/wordpress/sites/:id/pages'
  world.on(`GET ${PATH}`, ({ params, query }) => {
    const { id, site_url: address } = getSite(params.id)
    const matches = pages
      .all()
      .filter(({ site_id }) => site_id === id)
      .filter(({ title, slug }) => matchesSearch(query, title, slug))
    const { rows, pagination } = paginate(matches, query, 20)
    return {
      success: true,
      pages: rows.map(({ builder, site_id: _site, ...page }) => ({
        ...page,
        link: page.status === 'publish' ? `${address}/${page.slug}/` : null,
        builder: { is_builder: builder !== null, builder },
      })),
      menus: id === roofing?.id ? MENUS : [],
      menu_warning:
        id === roofing?.id
          ? null
          : 'This website doesn’t have a menu yet. Visitors reach new pages through links.',
      pagination: { ...pagination, total_pages: pagination.last_page },
    }
  })

  world.on(`POST ${PATH}`, ({ params, request, json }) => {
    const site = getSite(params.id, 'work')
    const { title = '', brief = '', status = 'draft', ...order } = json<NewPage>()
    if (!title.trim() && !brief.trim())
      throw refuse(422, 'A page title or content brief is required.')
    // Form values arrive as text, hence the comparison with "1" and the conversion of the menu ID.
    if (order.add_to_menu === '1' && !MENUS.some(({ id }) => id === Number(order.menu_id)))
      throw refuse(422, 'Choose a menu for this page.')
    return runOperation({ request }, title, () => {
      // Without a title, the first 40 characters of the brief become the title, and the slug is
      // derived from that.
      const page = addPage(site.id, title.trim() || brief.trim().slice(0, 40), status)
      return {
        response: `“${page.title}” is on ${site.site_name} as ${describePageStatus(page.status)}.`,
        result: { provider: { page_id: page.id } },
      }
    })
  })

  world.on(`POST ${PATH}/:page/clone-localize`, ({ params, request, json }) => {
    const site = getSite(params.id, 'work')
    const source = pages.get(params.page)
    const {
      locations = [],
      status = 'draft',
      allow_builder_fresh_page: isFresh,
    } = json<CloneRequest>()
    if (locations.length === 0) throw refuse(422, 'Enter at least one place.')
    // Nothing is created yet. The client has to ask the user and repeat the request with
    // `allow_builder_fresh_page` set, which then skips this step.
    if (source.builder && !isFresh)
      return {
        success: false,
        requires_confirmation: true,
        response: `“${source.title}” was built with ${source.builder}, and its layout can’t be copied.\nQuorvin can write fresh pages with the same content in WordPress’s standard editor.`,
      }
    return runOperation({ request }, locations.join(' '), () => {
      // Adds one page for each place: “Slate roofs” copied for Westbay becomes “Slate roofs in
      // Westbay”, with the slug "slate-roofs-in-westbay".
      for (const place of locations) addPage(site.id, `${source.title} in ${place}`, status)
      const count = locations.length === 1 ? 'One page is' : `${locations.length} pages are`
      return { response: `${count} on ${site.site_name} as ${describePageStatus(status)}.` }
    })
  })

  // A page of age 0 is created as published, so the status is replaced right away with the
  // requested one.
  const addPage = (siteId: number, title: string, status: string) =>
    pages.change(createPage(siteId, title, 0).id, { status })
  return pages
}

const describePageStatus = (status: string) => (status === 'publish' ? 'a public page' : 'a draft')

/**
 * Each run of other characters becomes one hyphen, and hyphens at either end are removed: “Reviews
 * & prices!” turns into "reviews-prices".
 */
const toSlug = (title: string) =>
  title
    .toLowerCase()
    .replaceAll(/[^a-z0-9]+/g, '-')
    .replaceAll(/^-|-$/g, '')

const SERVICES = ['Roof repair', 'Roof replacement', 'Storm damage', 'Slate roofs', 'Flat roofs']
const PLACES = ['Harbor Town', 'Dunmore', 'Quay Road', 'Westbay', 'Alder Creek', 'Northyard']

/**
 * Has to come after `SERVICES` and `PLACES`, which are read as soon as the module loads. With 14
 * fixed titles and 30 combinations, the list fills more than two pages of 20 rows.
 */
const TITLES = [
  'Home',
  'About us',
  'Contact',
  'Our work',
  'Reviews',
  'Careers',
  'Financing',
  'Warranty',
  'Frequently asked questions',
  'Privacy',
  'Gutters and downspouts',
  'Skylights',
  'Chimney flashing',
  'Emergency service',
  ...SERVICES.flatMap((service) => PLACES.map((place) => `${service} in ${place}`)),
]
