import type { QueryKey } from '@tanstack/react-query'
import {
  appendPage,
  restoreItemsInUse,
  loadPages,
  defaultItemsToEmpty,
  type Item,
  type LoadPage,
  type Page,
  type Pages,
} from './pages.ts'
import { useActionRunner } from './useActionRunner.ts'
import { useLoad, type Loaded, type LoadOptions } from './useLoad.ts'

export interface PagedList<Answer extends Page> extends Loaded<Pages<Answer>> {
  items: Answer['items']
  /** Number of the last page on screen, starting at 1. */
  page: number
  hasMore: boolean
  loadingMore: boolean
  /** Loads the next page and appends it. */
  showMore: () => void
  /**
   * Loads the page with this number, and shows it instead of the pages that are currently
   * displayed.
   */
  goTo: (page: number) => void
}

interface PagedOptions extends LoadOptions {
  /**
   * Whether a record that is no longer part of the list should stay, because it has unsaved input.
   */
  shouldKeep?: (item: Item) => boolean
}

/**
 * A list that loads in pages:
 * `usePagedList(['contacts', search], (page) => loadContacts(page, search))`. Reloading it loads
 * all pages that are on screen. For a list that continues from an offset or cursor, the third
 * parameter is the response for the previous page. Such a list can use `showMore`, but not `goTo`.
 */
export function usePagedList<Answer extends Page>(
  key: QueryKey,
  load: LoadPage<Answer>,
  { shouldKeep = () => false, ...options }: PagedOptions = {},
): PagedList<Answer> {
  const action = useActionRunner()
  const list = useLoad<Pages<Answer>>(
    key,
    async (signal, shown) => {
      const pages = await loadPages(load, signal, shown ?? { from: 1, to: 1 })
      // Clear the error of a page that has failed before, so that it can be requested again.
      action.clearError()
      return restoreItemsInUse(shown, pages, shouldKeep)
    },
    options,
  )
  const page = list.data?.to ?? 1
  // Include the key in the action's name, so that a page of an earlier search that is still loading
  // doesn't block this one.
  const actionName = `page ${JSON.stringify(key)}`

  // `load` expects a signal, but this request is never canceled.
  const loadPage = (number: number, previousResponse?: Answer) =>
    defaultItemsToEmpty(load)(number, new AbortController().signal, previousResponse)

  // When `key` changes, the old list stays on screen until the new one has loaded. `showMore` and
  // `goTo` wait for the new one before they change its pages.
  return {
    ...list,
    error: action.getError(actionName) ?? list.error,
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
    hasMore: list.data?.lastResponse.hasMore ?? false,
    loadingMore: action.isBusy(actionName),
    showMore: () =>
      void action.run(actionName, async () => {
        const displayedPages = await list.waitForData()
        const nextPage = await loadPage(displayedPages.to + 1, displayedPages.lastResponse)
        list.setData((pages) => appendPage(pages, nextPage))
      }),
    goTo: (number) =>
      void action.run(actionName, async () => {
        await list.waitForData()
        const response = await loadPage(number)
        list.setData(() => ({
          from: number,
          to: number,
          items: response.items,
          lastResponse: response,
        }))
      }),
  }
}
