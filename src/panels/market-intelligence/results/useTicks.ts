/*
 * Presents the ticked keys of the market state as a `Selection` without a limit, and sends changes
 * back through the market panel.
 */
import type { Selection } from '../../../kit/data/index.ts'
import { useMarketPanel, useSlot } from '../useMarket.ts'

/** The selected businesses of the current search area, for a `SelectionBar`. */
export function useTicks(): Selection<string> {
  const market = useMarketPanel()
  const ticked = useSlot((slot) => slot.ticked)
  const ids = [...ticked]
  return {
    ids,
    disabled: false,
    limit: Infinity,
    isFull: false,
    has: (key) => ticked.has(key),
    toggle: market.toggle,
    // With a and b ticked, [a] leaves b, while [b, c] also ticks c.
    toggleAll: (all) =>
      market.tick(
        all.every((key) => ticked.has(key))
          ? ids.filter((key) => !all.includes(key))
          : [...ids, ...all],
      ),
    remove: (gone) => market.tick(ids.filter((key) => !gone.includes(key))),
    clear: () => market.tick([]),
  }
}
