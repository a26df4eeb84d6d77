import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import type { ListGroup } from '../listGroups.ts'
import type { SupplyItem } from '../supplies.ts'

interface RenderedListsOptions {
  /** The team's lists. Empty if they aren't displayed. */
  teamLists: ListGroup[]
  personalLists: ListGroup[]
  /** Identifies the filters: if it changes, the lists start again at the top. */
  resetKey: string
}

/** A row of the panel: the heading of a list if `item` isn't set, otherwise one of its items. */
interface Row {
  list: ListGroup
  item?: SupplyItem
}

/**
 * There can be hundreds of items, so this returns the first ones and adds more while the user
 * scrolls.
 */
export function useRenderedLists({ teamLists, personalLists, resetKey }: RenderedListsOptions) {
  const allRows = [...teamLists, ...personalLists].flatMap((list): Row[] => [
    { list },
    ...list.items.map((item) => ({ list, item })),
  ])
  const rowLoader = useIncrementallyRenderedList(allRows, resetKey, 80)
  const renderedLists = groupRowsByList(rowLoader.items)
  const hasRenderedPersonalList = renderedLists.some(({ list }) => list.scope === 'personal')
  return {
    renderedLists,
    /**
     * Whether all team lists are rendered. The user's own lists are below them and have to wait
     * until then.
     */
    hasRenderedAllTeamLists: !rowLoader.hasMore || hasRenderedPersonalList,
    /** Pass this to `LoadMoreAtListEnd`. */
    rowLoader,
  }
}

/** Returns the lists that have rows, each with its rendered items. */
function groupRowsByList(rows: readonly Row[]) {
  const itemsByList = new Map<ListGroup, SupplyItem[]>()
  for (const { list, item } of rows) {
    const items = itemsByList.get(list) ?? []
    itemsByList.set(list, item ? [...items, item] : items)
  }
  return [...itemsByList].map(([list, renderedItems]) => ({ list, renderedItems }))
}
