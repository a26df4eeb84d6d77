import { expect, test } from 'vitest'
import { appendPage, keepItemsInUse, readPages } from './pages.ts'

const signal = new AbortController().signal

/** Fake service that has `ids` in pages of two. `asked` lists the requested pages. */
function serve(ids: number[], promisesMore = (page: number) => page * 2 < ids.length) {
  const asked: number[] = []
  const loadPage = async (page: number) => {
    asked.push(page)
    const items = ids.slice(page * 2 - 2, page * 2).map((id) => ({ id }))
    return { items, hasMore: promisesMore(page), total: ids.length }
  }
  return { asked, loadPage }
}

const idsOf = ({ items }: { items: { id: number | string }[] }) => items.map(({ id }) => id)

test('`readPages` loads a whole list, or only the given pages', async () => {
  const { asked, loadPage } = serve([1, 2, 3, 4, 5])
  expect(idsOf(await readPages(loadPage, signal))).toEqual([1, 2, 3, 4, 5])
  expect(idsOf(await readPages(loadPage, signal, { from: 2, to: 2 }))).toEqual([3, 4])
  expect(asked).toEqual([1, 2, 3, 2])
})

test('each page is loaded with the response for the previous one, for lists with an offset', async () => {
  const all = [1, 2, 3, 4, 5]
  const loadPage = async (_page: number, _signal: AbortSignal, before?: { next: number }) => {
    const from = before?.next ?? 0
    const items = all.slice(from, from + 2).map((id) => ({ id }))
    return { items, hasMore: from + 2 < all.length, next: from + 2 }
  }
  expect(idsOf(await readPages(loadPage, signal))).toEqual(all)
})

test('`readPages` loads the page before if the requested one no longer exists', async () => {
  const { loadPage } = serve([1, 2])
  expect(await readPages(loadPage, signal, { from: 3, to: 3 })).toMatchObject({ from: 1, to: 1 })
})

test('a record that moved to the next page is listed once, in its latest version', async () => {
  const first = { items: [{ id: 1 }, { id: 2, title: 'old' }], hasMore: true }
  const next = { items: [{ id: 2, title: 'new' }, { id: 3 }], hasMore: false }
  const pages = appendPage({ from: 1, to: 1, items: first.items, last: first }, next)
  expect(pages.items).toEqual([{ id: 1 }, { id: 2, title: 'new' }, { id: 3 }])
})

test('`readPages` stops at a page without new records, even if the service reports more', async () => {
  const { asked, loadPage } = serve([1, 2], () => true)
  expect(idsOf(await readPages(loadPage, signal))).toEqual([1, 2])
  expect(asked).toEqual([1, 2])
})

test('a record in use keeps its position when the list no longer includes it', () => {
  const pagesOf = (...ids: number[]) => {
    const items = ids.map((id) => ({ id }))
    return { from: 1, to: 1, items, last: { items, hasMore: false } }
  }
  const inUse = ({ id }: { id: number | string }) => id === 2 || id === 5
  expect(idsOf(keepItemsInUse(pagesOf(1, 2, 3, 4, 5), pagesOf(0, 1, 4), inUse))).toEqual([
    0, 2, 1, 4, 5,
  ])
  expect(idsOf(keepItemsInUse(undefined, pagesOf(1), inUse))).toEqual([1])
})
