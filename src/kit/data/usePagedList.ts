import type { QueryKey } from '@tanstack/react-query'
import type { Update } from './answers.ts'
import {
  addPage,
  keepItems,
  readPages,
  withItems,
  type Item,
  type LoadPage,
  type Page,
  type Pages,
} from './pages.ts'
import { useAction } from './useAction.ts'
import { useLoad, type Loaded, type LoadOptions } from './useLoad.ts'

export interface PagedList<Answer extends Page> extends Loaded<Pages<Answer>> {
  items: Answer['items']
  /** The number of the last page on screen, from 1. */
  page: number
  hasMore: boolean
  /** Another page is on its way. */
  loadingMore: boolean
  /** Adds the next page below. */
  showMore: () => void
  /** Shows this page in place of the others. */
  goTo: (page: number) => void
}

interface PagedOptions extends LoadOptions {
  /** Tells of a record that the list has lost whether it stays all the same, because of what is typed in it. */
  keeps?: (item: Item) => boolean
}

/**
 * A list that comes in pages: `usePagedList(['contacts', search], (page) => loadContacts(page, search))`.
 * Loading it again brings all pages that are on screen. A list that goes on from an offset or cursor
 * finds it in the third parameter, the answer of the page before; it grows by `showMore` alone.
 */
export function usePagedList<Answer extends Page>(
  key: QueryKey,
  load: LoadPage<Answer>,
  { keeps = () => false, ...options }: PagedOptions = {},
): PagedList<Answer> {
  const loadPage = withItems(load)
  const action = useAction()
  const list = useLoad<Pages<Answer>>(
    key,
    async (signal, shown) => {
      const pages = await readPages(loadPage, signal, shown ?? { from: 1, to: 1 })
      // The page that didn't come can be asked for again.
      action.clearError()
      return keepItems(shown, pages, keeps)
    },
    options,
  )
  const page = list.data?.to ?? 1
  // A page of another search may still be on its way: this list turns all the same.
  const actionName = `page ${JSON.stringify(key)}`

  const turn = (
    work: (signal: AbortSignal, shown: Pages<Answer>) => Promise<Update<Pages<Answer>>>,
  ) =>
    void action.run(actionName, async () => {
      // Of this search, even while those of the one before are still on screen.
      const shown = await list.current()
      list.change(await work(new AbortController().signal, shown))
    })

  return {
    ...list,
    error: action.errorOf(actionName) ?? list.error,
    clearError() {
      action.clearError()
      list.clearError()
    },
    reload() {
      action.clearError()
      return list.reload()
    },
    items: list.data?.items ?? [],
    page,
    hasMore: list.data?.last.hasMore ?? false,
    loadingMore: action.isBusy(actionName),
    showMore: () =>
      turn(async (signal, { to, last }) => {
        const next = await loadPage(to + 1, signal, last)
        return (shown) => addPage(shown, next)
      }),
    goTo: (to) =>
      turn(async (signal) => {
        const next = await loadPage(to, signal)
        return () => ({ from: to, to, items: next.items, last: next })
      }),
  }
}
