import type { QueryKey } from '@tanstack/react-query'
import { addPage, readPages, type LoadPage, type Page, type Pages } from './pages.ts'
import { useAction } from './useAction.ts'
import { useLoad, type Loaded, type LoadOptions } from './useLoad.ts'

export interface PagedList<Answer extends Page> extends Loaded<Pages<Answer>> {
  items: Answer['items']
  /** The number of the last page on screen, from 1. */
  page: number
  hasMore: boolean
  /** Another page is on its way. */
  turning: boolean
  /** Adds the next page below. */
  showMore: () => void
  /** Shows this page in place of the others. */
  goTo: (page: number) => void
}

/**
 * A list that comes in pages: `usePagedList(['contacts', search], (page) => loadContacts(page, search))`.
 * Loading it again brings all pages that are on screen.
 */
export function usePagedList<Answer extends Page>(
  key: QueryKey,
  loadPage: LoadPage<Answer>,
  options?: LoadOptions,
): PagedList<Answer> {
  const list = useLoad<Pages<Answer>>(
    key,
    (signal, shown) => readPages(loadPage, signal, shown ?? { from: 1, to: 1 }),
    options,
  )
  const action = useAction()
  const page = list.data?.to ?? 1
  // A page of another search may still be on its way: this list turns all the same.
  const turning = `turn ${JSON.stringify(key)}`

  const turn = (to: number, join: (shown: Pages<Answer>, next: Answer) => Pages<Answer>) =>
    void action.run(turning, async () => {
      const next = await loadPage(to, new AbortController().signal)
      list.change((shown) => join(shown, next))
    })

  return {
    ...list,
    error: action.errorOf(turning) ?? list.error,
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
    turning: action.isBusy(turning),
    showMore: () => turn(page + 1, addPage),
    goTo: (to) => turn(to, (_shown, next) => ({ from: to, to, items: next.items, last: next })),
  }
}
