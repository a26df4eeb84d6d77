import { expect, test } from 'vitest'
import { addPage, keepItems, readPages } from './pages.ts'

const signal = new AbortController().signal

/** A service with `ids` in pages of two, which counts what it is asked. */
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

test('reads a whole list, or the pages on screen', async () => {
  const { asked, loadPage } = serve([1, 2, 3, 4, 5])
  expect(idsOf(await readPages(loadPage, signal))).toEqual([1, 2, 3, 4, 5])
  expect(idsOf(await readPages(loadPage, signal, { from: 2, to: 2 }))).toEqual([3, 4])
  expect(asked).toEqual([1, 2, 3, 2])
})

test('each page gets the answer of the one before, for lists that go on from an offset', async () => {
  const all = [1, 2, 3, 4, 5]
  const loadPage = async (_page: number, _signal: AbortSignal, before?: { next: number }) => {
    const from = before?.next ?? 0
    const items = all.slice(from, from + 2).map((id) => ({ id }))
    return { items, hasMore: from + 2 < all.length, next: from + 2 }
  }
  expect(idsOf(await readPages(loadPage, signal))).toEqual(all)
})

test('goes back when the page has vanished', async () => {
  const { loadPage } = serve([1, 2])
  expect(await readPages(loadPage, signal, { from: 3, to: 3 })).toMatchObject({ from: 1, to: 1 })
})

test('a record that moved to the next page comes once, in its newest form', async () => {
  const first = { items: [{ id: 1 }, { id: 2, title: 'old' }], hasMore: true }
  const next = { items: [{ id: 2, title: 'new' }, { id: 3 }], hasMore: false }
  const pages = addPage({ from: 1, to: 1, items: first.items, last: first }, next)
  expect(pages.items).toEqual([{ id: 1 }, { id: 2, title: 'new' }, { id: 3 }])
})

test('stops when the service promises more than it has', async () => {
  const { asked, loadPage } = serve([1, 2], () => true)
  expect(idsOf(await readPages(loadPage, signal))).toEqual([1, 2])
  expect(asked).toEqual([1, 2])
})

test('a record that is still in use stays where it stood', () => {
  const pagesOf = (...ids: number[]) => {
    const items = ids.map((id) => ({ id }))
    return { from: 1, to: 1, items, last: { items, hasMore: false } }
  }
  const inUse = ({ id }: { id: number | string }) => id === 2 || id === 5
  expect(idsOf(keepItems(pagesOf(1, 2, 3, 4, 5), pagesOf(0, 1, 4), inUse))).toEqual([0, 2, 1, 4, 5])
  expect(idsOf(keepItems(undefined, pagesOf(1), inUse))).toEqual([1])
})
