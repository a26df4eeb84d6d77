import { getCurrentSearchTab } from './state.ts'
import { useMarketState } from './useMarket.ts'

/** Returns a key for the displayed content. The panel scrolls to the top when the key changes. */
export function useScrollKey(): string {
  return useMarketState((state) => {
    const { listId, openTarget, showsDeepDives } = getCurrentSearchTab(state)
    // If a list was opened to show one of its businesses, leave the list out of the key, so that the
    // panel scrolls to this business instead.
    const listKey = openTarget?.resultId ? '' : `${listId} ${openTarget?.openedAt ?? ''}`
    return [
      state.view,
      state.savedResearchType,
      state.searchType,
      state.areaComparisonId,
      listKey,
      showsDeepDives,
    ].join()
  })
}
