import type { Selection } from '../../../kit/data/index.ts'
import { useMarketPanel, useSlotState } from '../useMarket.ts'

/**
 * Returns the selected businesses of the current search area in the form that `SelectionBar` needs.
 */
export function useBusinessSelection(): Selection<string> {
  const market = useMarketPanel()
  const selectedKeys = useSlotState((slot) => slot.selectedKeys)
  const ids = [...selectedKeys]
  return {
    ids,
    disabled: false,
    limit: Infinity,
    isFull: false,
    has: (key) => selectedKeys.has(key),
    toggle: market.toggleSelected,
    toggleAll: (all) =>
      market.setSelectedKeys(
        all.every((key) => selectedKeys.has(key))
          ? ids.filter((key) => !all.includes(key))
          : [...ids, ...all],
      ),
    remove: (removedKeys) =>
      market.setSelectedKeys(ids.filter((key) => !removedKeys.includes(key))),
    clear: () => market.setSelectedKeys([]),
  }
}
