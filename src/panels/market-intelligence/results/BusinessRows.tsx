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
import { moveFocusIfInPanelOrLost } from '../moveFocusIfInPanelOrLost.ts'
import { sortBusinesses, type BusinessEntry } from '../records.ts'
import { getCurrentSearchTab } from '../state.ts'
import { useMarketPanel, useSearchTabState } from '../useMarket.ts'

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
  const market = useMarketPanel()
  const sort = useSearchTabState((searchTab) => searchTab.sort)
  const openTarget = useSearchTabState((searchTab) => searchTab.openTarget)
  const { resultId: linkedBusinessId = null, openedAt = 0 } = openTarget ?? {}
  const [previouslyExpandedKey] = useState(
    () => getCurrentSearchTab(market.store.getState()).expandedKey,
  )
  const sortedEntries = useMemo(() => sortBusinesses(entries, sort), [entries, sort])
  // The list scrolls to these businesses, so the first rows have to include them.
  const lastIndexToShow = sortedEntries.findLastIndex(
    ({ key, business }) =>
      key === previouslyExpandedKey || (linkedBusinessId && business.id === linkedBusinessId),
  )
  const renderedBusinesses = useIncrementallyRenderedList(
    sortedEntries,
    `${listKey} ${sort} ${openedAt}`,
    Math.max(FIRST_ROWS, lastIndexToShow + 10),
  )
  const list = useRef<HTMLUListElement>(null)
  useScrollToPreviouslyExpanded(list, sortedEntries, previouslyExpandedKey)
  useFocusLinkedBusiness(list, linkedBusinessId, openedAt)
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
function useScrollToPreviouslyExpanded(
  list: RefObject<HTMLUListElement | null>,
  sortedEntries: readonly BusinessEntry[],
  previouslyExpandedKey: string | null,
) {
  const scrollToPreviouslyExpanded = useEffectEvent(() => {
    const index = sortedEntries.findIndex(({ key }) => key === previouslyExpandedKey)
    list.current?.children[index]?.scrollIntoView({ block: 'start' })
  })
  useEffect(() => scrollToPreviouslyExpanded(), [])
}

/** The `openedAt` time of the list whose linked business was focused last. */
let lastHandledOpening = 0

/**
 * If a notice has opened the list to show one of its businesses, moves the focus there. This
 * happens only once each time the list is opened, even if the rows are remounted.
 */
function useFocusLinkedBusiness(
  list: RefObject<HTMLUListElement | null>,
  linkedBusinessId: number | null,
  openedAt: number,
) {
  useEffect(() => {
    if (!linkedBusinessId || openedAt === lastHandledOpening) return
    const row = list.current?.querySelector<HTMLElement>(
      `[data-mi-result-id="${linkedBusinessId}"]`,
    )
    if (!row) return
    lastHandledOpening = openedAt
    row.scrollIntoView({ block: 'start' })
    moveFocusIfInPanelOrLost(row)
  }, [list, linkedBusinessId, openedAt])
}
