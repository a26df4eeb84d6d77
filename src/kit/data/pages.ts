export interface Item {
  id: number | string
}

/** One page of a list, in a response that can contain more, such as totals and filters. */
export interface Page {
  /** Can be missing in the service's responses: see `defaultItemsToEmpty`. */
  items: Item[]
  hasMore: boolean
}

/**
 * Loads one page of a list. `previous` is the response for the previous page, for services that
 * need its cursor to continue.
 */
export type LoadPage<Answer extends Page> = (
  page: number,
  signal: AbortSignal,
  previous?: Answer,
) => Promise<Answer>

/** Consecutive pages, combined into one list. */
export interface Pages<Answer extends Page> {
  from: number
  to: number
  items: Answer['items']
  /** The response for the last of these pages. */
  lastResponse: Answer
}

/**
 * Wraps `loadPage` so that `items` is always an array. The service omits `items` in some responses
 * if there are none.
 */
export const defaultItemsToEmpty =
  <Answer extends Page>(loadPage: LoadPage<Answer>): LoadPage<Answer> =>
  async (...request) => {
    const answer = await loadPage(...request)
    return { ...answer, items: answer.items ?? [] }
  }

/** Loads all pages of a list, or only those from `from` to `to`. */
export async function loadPages<Answer extends Page>(
  load: LoadPage<Answer>,
  signal: AbortSignal,
  { from, to } = { from: 1, to: Infinity },
): Promise<Pages<Answer>> {
  const loadPage = defaultItemsToEmpty(load)
  const first = await loadPage(from, signal)
  // The page no longer exists, because its last record was deleted. Load the previous page instead.
  if (first.items.length === 0 && from > 1)
    return loadPages(load, signal, { from: from - 1, to: from - 1 })
  let pages: Pages<Answer> = { from, to: from, items: first.items, lastResponse: first }
  while (pages.lastResponse.hasMore && pages.to < to)
    pages = appendPage(pages, await loadPage(pages.to + 1, signal, pages.lastResponse))
  return pages
}

/**
 * Adds a page to the list. If a record has moved to this page since the previous request, it would
 * appear twice, so only its newer version is kept.
 */
export function appendPage<Answer extends Page>(
  pages: Pages<Answer>,
  nextPage: Answer,
): Pages<Answer> {
  const items = new Map([...pages.items, ...nextPage.items].map((item) => [item.id, item]))
  // Stop if a page contains no new records: the service might report more pages forever.
  const hasMore = nextPage.hasMore && items.size > pages.items.length
  return {
    from: pages.from,
    to: pages.to + 1,
    items: [...items.values()],
    lastResponse: { ...nextPage, hasMore },
  }
}

/**
 * Keeps records that are in use, for example because the user is editing them: if the reloaded list
 * no longer includes them, they are inserted at their old position.
 */
export function restoreItemsInUse<Answer extends Page>(
  displayedPages: Pages<Answer> | undefined,
  reloadedPages: Pages<Answer>,
  isInUse: (item: Item) => boolean,
): Pages<Answer> {
  const items: Item[] = [...reloadedPages.items]
  const listed = new Set(items.map(({ id }) => id))
  for (const [index, item] of displayedPages?.items.entries() ?? [])
    if (!listed.has(item.id) && isInUse(item)) items.splice(index, 0, item)
  return { ...reloadedPages, items }
}
