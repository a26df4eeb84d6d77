import type { Selection } from '../../../kit/data/index.ts'
import { useMarket, useSearchTabState } from '../useMarket.ts'

/**
 * Returns the businesses that are selected in the current tab, in the form that `SelectionBar`
 * needs.
 */
export function useBusinessSelection(): Selection<string> {
  const market = useMarket()
  const selectedKeys = useSearchTabState((searchTab) => searchTab.selectedKeys)
  const ids = [...selectedKeys]
  return {
    ids,
    disabled: false,
    limit: Infinity,
    isFull: false,
    has: (key) => selectedKeys.has(key),
    toggle: market.toggleSelected,
    toggleAll: (visibleKeys) =>
      market.setSelectedKeys(
        visibleKeys.every((key) => selectedKeys.has(key))
          ? ids.filter((key) => !visibleKeys.includes(key))
          : // `setSelectedKeys` removes duplicates.
            [...ids, ...visibleKeys],
      ),
    remove: (removedKeys) =>
      market.setSelectedKeys(ids.filter((key) => !removedKeys.includes(key))),
    clear: () => market.setSelectedKeys([]),
  }
}
