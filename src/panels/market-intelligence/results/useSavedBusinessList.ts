import { useLoadRecord } from '../../../kit/data/index.ts'
import { useMarket } from '../useMarket.ts'

/** Loads a saved list with its businesses. All components that use the same list share its data. */
export function useSavedBusinessList(listId: number | null) {
  const market = useMarket()
  return useLoadRecord(['market list', listId], (signal) => market.loadList(listId ?? 0, signal), {
    enabled: listId !== null,
    fromCache: true,
  })
}
