import { createHttpClient } from '../../../lib/http.ts'
import { flag, id, list, number, object, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { getLinkIfSafe, path } from '../../../lib/urls.ts'
import { getVerifiedChangeOptions } from '../operations.ts'

/** A page of a WordPress site. */
export type SitePage = Read<typeof readPage>
const readPage = object({
  id,
  title: text,
  slug: text,
  status: text,
  /** Public address of the page. */
  link: getLinkIfSafe,
  modified: text,
  builder: object({ is_builder: flag, builder: text }),
})

export type SiteMenu = Read<typeof readMenu>
const readMenu = object({ id, name: text, slug: text })

const readPages = object({
  pages: list(readPage),
  menus: list(readMenu),
  menu_warning: text,
  pagination: object({ page: number, total_pages: number, total: number }),
})

const request = createHttpClient({
  errorMessageSources: ['error', 'response', 'message', 'firstFieldError'],
  fallbackMessage: 'Failed to load pages',
})
export const idempotentRequest = createIdempotentClient(request)

export const getPagesApiPath = (siteId: number | string) =>
  path`/api/website-manager/wordpress/sites/${siteId}/pages`

export async function loadWebsitePages(
  siteId: number | string,
  page: number,
  search: string,
  signal: AbortSignal,
) {
  const searchText = search.trim()
  const { pages, ...pageInfo } = await request(getPagesApiPath(siteId), {
    query: { page, per_page: 20, search: searchText || null },
    signal,
    read: readPages,
  })
  return { ...pageInfo, items: pages, hasMore: page < pageInfo.pagination.total_pages }
}

/** Status and menu entry of a new page. */
export interface Placement {
  status: string
  add_to_menu: boolean
  /**
   * ID of the selected menu. It is kept when the user clears the checkbox for adding the page to a
   * menu.
   */
  menu_id: number | null
}

export const NEW_PLACEMENT: Placement = { status: 'draft', add_to_menu: false, menu_id: null }

export const NEW_PAGE = { title: '', brief: '', location: '', ...NEW_PLACEMENT }
export type NewPage = typeof NEW_PAGE

export const PAGE_STATUSES = [
  { value: 'draft', label: 'Draft' },
  { value: 'publish', label: 'Publish' },
]

export const DONE_MESSAGE = 'Page operation completed.'
const UNVERIFIED_PAGE = 'Page creation could not be verified. Check WordPress before retrying.'

/** Creates a page. Returns the service's message once it has verified the page on the site. */
export async function createPage(
  siteId: number | string,
  page: NewPage,
  image?: File,
): Promise<string> {
  const { add_to_menu, menu_id, ...textFields } = page
  const form = new FormData()
  for (const [name, value] of Object.entries(textFields)) form.set(name, value)
  form.set('add_to_menu', add_to_menu ? '1' : '0')
  if (menu_id) form.set('menu_id', String(menu_id))
  if (image) form.set('image', image)
  const { response } = await idempotentRequest.create(getPagesApiPath(siteId), {
    ...getVerifiedChangeOptions(UNVERIFIED_PAGE),
    form,
  })
  return response || DONE_MESSAGE
}
