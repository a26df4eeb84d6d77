import { createHttpClient, RequestError } from '../../../lib/http.ts'
import {
  toObjectOrEmpty,
  flag,
  id,
  list,
  number,
  object,
  text,
  type Fields,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { getLinkIfSafe, path } from '../../../lib/urls.ts'
import { isChangeAcceptedOrPartial, getVerifiedResultReader } from '../operations.ts'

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
const idempotentRequest = createIdempotentClient(request)

const getPagesApiPath = (siteId: number | string) =>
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

const NEW_PLACEMENT: Placement = { status: 'draft', add_to_menu: false, menu_id: null }

export const NEW_PAGE = { title: '', brief: '', location: '', ...NEW_PLACEMENT }
export type NewPage = typeof NEW_PAGE

export const PAGE_STATUSES = [
  { value: 'draft', label: 'Draft' },
  { value: 'publish', label: 'Publish' },
]

/** Creates a page. Returns the service's message once it has verified the page on the site. */
export async function createPage(
  siteId: number | string,
  page: NewPage,
  image?: File,
): Promise<string> {
  const { add_to_menu, menu_id, ...texts } = page
  const form = new FormData()
  for (const [name, value] of Object.entries(texts)) form.set(name, value)
  form.set('add_to_menu', add_to_menu ? '1' : '0')
  if (menu_id) form.set('menu_id', String(menu_id))
  if (image) form.set('image', image)
  const { response } = await idempotentRequest.create(getPagesApiPath(siteId), {
    form,
    isSuccess: isChangeAcceptedOrPartial,
    read: getVerifiedResultReader(
      'Page creation could not be verified. Check WordPress before retrying.',
    ),
    fallbackMessage: 'Page creation could not be verified. Check WordPress before retrying.',
  })
  return response || DONE_MESSAGE
}

export const NEW_CLONE = { source: null as SitePage | null, locations: '', ...NEW_PLACEMENT }
export type PageClone = typeof NEW_CLONE

/**
 * Splits a comma-separated list and leaves out empty entries: "Harbor Town, , Dunmore" contains two
 * locations.
 */
export const splitLocations = (locations: string): string[] =>
  locations
    .split(',')
    .map((place) => place.trim())
    .filter(Boolean)

/**
 * Result of copying a page: a message about the created copies, or a question that the user has to
 * answer first.
 */
type CloneResult = { message: string } | { question: string }

/**
 * Copies a page once for each location, and adapts the text of each copy. The layout of pages made
 * with a page builder can't be copied. With `allowFreshPage`, new pages with the same content are
 * written in the standard editor instead.
 */
export async function clonePage(
  siteId: number | string,
  { source, locations, menu_id, ...placement }: PageClone,
  allowFreshPage: boolean,
): Promise<CloneResult> {
  const sourceId = source?.id ?? 0
  const json = {
    source_page_id: sourceId,
    locations: splitLocations(locations),
    ...placement,
    ...(menu_id && { menu_id }),
    allow_builder_fresh_page: allowFreshPage,
  }
  try {
    return await idempotentRequest.create(`${getPagesApiPath(siteId)}/${sourceId}/clone-localize`, {
      json,
      // If the source page has changed since it was last copied, copying it again is a new request,
      // and not a retry.
      identity: [json, source?.modified],
      isSuccess: (answer) => needsCloneConfirmation(answer) || isChangeAcceptedOrPartial(answer),
      read: readPageCloneResult,
      fallbackMessage: 'Page clone failed',
    })
  } catch (failure) {
    const body = failure instanceof RequestError ? toObjectOrEmpty(failure.body) : {}
    if (needsCloneConfirmation(body)) return getCloneConfirmation(body)
    throw failure
  }
}

const DONE_MESSAGE = 'Page operation completed.'

const needsCloneConfirmation = (answer: Fields) => answer['requires_confirmation'] === true

const getCloneConfirmation = ({ response }: Fields) => ({
  question: text(response) || 'This source uses a builder. Confirm fresh standard-editor pages?',
})

function readPageCloneResult(value: unknown): CloneResult {
  const answer = toObjectOrEmpty(value)
  if (needsCloneConfirmation(answer)) return getCloneConfirmation(answer)
  // Unless the response says otherwise, a successful HTTP status means success.
  const verified = getVerifiedResultReader('Page clone failed')({
    success: true,
    status: 'succeeded',
    ...answer,
  })
  return { message: verified.response || DONE_MESSAGE }
}
