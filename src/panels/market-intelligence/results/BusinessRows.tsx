import {
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
  type ReactNode,
  type RefObject,
} from 'react'
import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import { List, LoadMoreAtListEnd } from '../../../kit/ui/index.ts'
import { sortBusinesses, type BusinessEntry } from '../businesses.ts'
import { getCurrentSearchTab } from '../state.ts'
import { useMarket, useSearchTabState } from '../useMarket.ts'
import { useFocusLinkedBusiness } from './useFocusLinkedBusiness.ts'

interface BusinessRowsProps {
  entries: readonly BusinessEntry[]
  /**
   * Identifies the list of businesses. When the key changes, the list starts with only its first
   * rows again, and renders more as the user scrolls.
   */
  listKey: string
  renderEntry: (entry: BusinessEntry) => ReactNode
}

const FIRST_ROWS = 50

/**
 * Rows for a list of businesses. More rows are rendered as the user scrolls, because imported lists
 * can have thousands.
 */
export function BusinessRows({ entries, listKey, renderEntry }: BusinessRowsProps) {
  const market = useMarket()
  const sort = useSearchTabState((searchTab) => searchTab.sort)
  const openTarget = useSearchTabState((searchTab) => searchTab.openTarget)
  /** The business that was already expanded when this list was mounted. */
  const [initiallyExpandedKey] = useState(
    () => getCurrentSearchTab(market.store.getState()).expandedKey,
  )
  const sortedEntries = useMemo(() => sortBusinesses(entries, sort), [entries, sort])
  /** The business that the list was opened to show, for example through a notice. */
  const linkedBusinessId = openTarget?.resultId
  // The two hooks below scroll to these businesses, so the first rows have to include them.
  const lastScrollTargetIndex = sortedEntries.findLastIndex(
    ({ key, business }) =>
      key === initiallyExpandedKey || (linkedBusinessId && business.id === linkedBusinessId),
  )
  const renderedBusinesses = useIncrementallyRenderedList(
    sortedEntries,
    `${listKey} ${sort} ${openTarget?.openedAt ?? 0}`,
    Math.max(FIRST_ROWS, lastScrollTargetIndex + 10),
  )
  const list = useRef<HTMLUListElement>(null)
  useScrollToInitiallyExpanded(list, sortedEntries, initiallyExpandedKey)
  useFocusLinkedBusiness(list)
  return (
    <>
      <List ref={list} aria-label="Businesses">
        {renderedBusinesses.items.map(renderEntry)}
      </List>
      <LoadMoreAtListEnd list={renderedBusinesses} />
    </>
  )
}

/**
 * When the user returns from the deep dives, the rows are mounted again. This scrolls to the business
 * that was expanded before.
 */
function useScrollToInitiallyExpanded(
  list: RefObject<HTMLUListElement | null>,
  sortedEntries: readonly BusinessEntry[],
  initiallyExpandedKey: string | null,
) {
  const scrollToExpanded = useEffectEvent(() => {
    const index = sortedEntries.findIndex(({ key }) => key === initiallyExpandedKey)
    list.current?.children[index]?.scrollIntoView({ block: 'start' })
  })
  useEffect(() => scrollToExpanded(), [])
}
