export interface Item {
  id: number | string
}

/** One page of a list, along with whatever else its answer says: totals, filters. */
export interface Page {
  items: Item[]
  hasMore: boolean
}

/** `before` is the answer of the page before, for lists that go on from where that ended. */
export type LoadPage<Answer extends Page> = (
  page: number,
  signal: AbortSignal,
  before?: Answer,
) => Promise<Answer>

/** Neighbouring pages as one list. */
export interface Pages<Answer extends Page> {
  from: number
  to: number
  items: Answer['items']
  /** The answer of the last page. */
  last: Answer
}

/** The service may name no list at all where there is nothing. */
export const withItems =
  <Answer extends Page>(loadPage: LoadPage<Answer>): LoadPage<Answer> =>
  async (...request) => {
    const answer = await loadPage(...request)
    return { ...answer, items: answer.items ?? [] }
  }

/** Reads a whole list, or as many of its pages as asked for. */
export async function readPages<Answer extends Page>(
  load: LoadPage<Answer>,
  signal: AbortSignal,
  { from, to } = { from: 1, to: Infinity },
): Promise<Pages<Answer>> {
  const loadPage = withItems(load)
  const first = await loadPage(from, signal)
  // The last page went with its last record.
  if (first.items.length === 0 && from > 1)
    return readPages(loadPage, signal, { from: from - 1, to: from - 1 })
  let pages: Pages<Answer> = { from, to: from, items: first.items, last: first }
  while (pages.last.hasMore && pages.to < to)
    pages = addPage(pages, await loadPage(pages.to + 1, signal, pages.last))
  return pages
}

/** Lists shift between two requests: what comes again replaces what was there. */
export function addPage<Answer extends Page>(pages: Pages<Answer>, next: Answer): Pages<Answer> {
  const items = new Map([...pages.items, ...next.items].map((item) => [item.id, item]))
  // A service that always promises more would never let go.
  const hasMore = next.hasMore && items.size > pages.items.length
  return {
    from: pages.from,
    to: pages.to + 1,
    items: [...items.values()],
    last: { ...next, hasMore },
  }
}

/** What somebody is still at stays where it stood, though the list has gone on without it. */
export function keepItems<Answer extends Page>(
  shown: Pages<Answer> | undefined,
  next: Pages<Answer>,
  isKept: (item: Item) => boolean,
): Pages<Answer> {
  const items: Item[] = [...next.items]
  const listed = new Set(items.map(({ id }) => id))
  for (const [index, item] of shown?.items.entries() ?? [])
    if (!listed.has(item.id) && isKept(item)) items.splice(index, 0, item)
  return { ...next, items }
}
