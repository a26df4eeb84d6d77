import { expect, test } from 'vitest'
import { appendPage, restoreItemsInUse, loadPages } from './pages.ts'

const signal = new AbortController().signal

/** Creates a fake service that has `ids` in pages of two. `asked` lists the requested pages. */
function createFakeService(ids: number[], reportsMore = (page: number) => page * 2 < ids.length) {
  const asked: number[] = []
  const loadPage = async (page: number) => {
    asked.push(page)
    const items = ids.slice(page * 2 - 2, page * 2).map((id) => ({ id }))
    return { items, hasMore: reportsMore(page), total: ids.length }
  }
  return { asked, loadPage }
}

const getIds = ({ items }: { items: { id: number | string }[] }) => items.map(({ id }) => id)

test('`loadPages` loads a whole list, or only the given pages', async () => {
  const { asked, loadPage } = createFakeService([1, 2, 3, 4, 5])
  expect(getIds(await loadPages(loadPage, signal))).toEqual([1, 2, 3, 4, 5])
  expect(getIds(await loadPages(loadPage, signal, { from: 2, to: 2 }))).toEqual([3, 4])
  expect(asked).toEqual([1, 2, 3, 2])
})

test('loadPages passes the response for each page to the function that loads the next page', async () => {
  const all = [1, 2, 3, 4, 5]
  const loadPage = async (_page: number, _signal: AbortSignal, before?: { next: number }) => {
    const from = before?.next ?? 0
    const items = all.slice(from, from + 2).map((id) => ({ id }))
    return { items, hasMore: from + 2 < all.length, next: from + 2 }
  }
  expect(getIds(await loadPages(loadPage, signal))).toEqual(all)
})

test('`loadPages` loads the previous page if the requested one no longer exists', async () => {
  const { loadPage } = createFakeService([1, 2])
  expect(await loadPages(loadPage, signal, { from: 3, to: 3 })).toMatchObject({ from: 1, to: 1 })
})

test('a record that has moved to the next page is listed once, in its latest version', async () => {
  const first = { items: [{ id: 1 }, { id: 2, title: 'old' }], hasMore: true }
  const next = { items: [{ id: 2, title: 'new' }, { id: 3 }], hasMore: false }
  const pages = appendPage({ from: 1, to: 1, items: first.items, lastResponse: first }, next)
  expect(pages.items).toEqual([{ id: 1 }, { id: 2, title: 'new' }, { id: 3 }])
})

test('`loadPages` stops at a page without new records, even if the service reports more', async () => {
  const { asked, loadPage } = createFakeService([1, 2], () => true)
  expect(getIds(await loadPages(loadPage, signal))).toEqual([1, 2])
  expect(asked).toEqual([1, 2])
})

test('a record that the user is editing keeps its position in the list, even if the reloaded list no longer includes it', () => {
  const createPages = (...ids: number[]) => {
    const items = ids.map((id) => ({ id }))
    return { from: 1, to: 1, items, lastResponse: { items, hasMore: false } }
  }
  const isInUse = ({ id }: { id: number | string }) => id === 2 || id === 5
  expect(
    getIds(restoreItemsInUse(createPages(1, 2, 3, 4, 5), createPages(0, 1, 4), isInUse)),
  ).toEqual([0, 2, 1, 4, 5])
  expect(getIds(restoreItemsInUse(undefined, createPages(1), isInUse))).toEqual([1])
})
