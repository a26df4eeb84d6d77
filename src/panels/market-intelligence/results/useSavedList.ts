import { useRecord } from '../../../kit/data/index.ts'
import { useMarketPanel } from '../useMarket.ts'

/** A saved list with its businesses; everybody who names it has the same. */
export function useSavedList(listId: number | null) {
  const market = useMarketPanel()
  return useRecord(['market list', listId], (signal) => market.loadList(listId ?? 0, signal), {
    when: listId !== null,
    fromCache: true,
  })
}
