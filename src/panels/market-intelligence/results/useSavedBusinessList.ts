import { useLoadRecord } from '../../../kit/data/index.ts'
import { useMarketPanel } from '../useMarket.ts'

/** Loads a saved list with its businesses. All components that use the same list share its data. */
export function useSavedBusinessList(listId: number | null) {
  const market = useMarketPanel()
  return useLoadRecord(['market list', listId], (signal) => market.loadList(listId ?? 0, signal), {
    enabled: listId !== null,
    fromCache: true,
  })
}
