import {
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
  type ReactNode,
  type Ref,
  type RefObject,
} from 'react'
import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { ErrorNotices, List, LoadMoreAtListEnd, Select } from '../../../kit/ui/index.ts'
import {
  getAverageRating,
  summarizeBusinessResults,
  sortBusinesses,
  SORTS,
  type Business,
  type Entry,
} from '../records.ts'
import { moveFocusIfInPanelOrLost } from '../moveFocusIfInPanelOrLost.ts'
import { getCurrentSearchTab } from '../state.ts'
import { useMarketPanel, useSearchTabState } from '../useMarket.ts'
import { Rating } from './Rating.tsx'

interface ResultsHeadProps {
  ref?: Ref<HTMLDivElement> | undefined
  results: readonly Business[]
  isSaved?: boolean
  start?: ReactNode
  children?: ReactNode
}

/** Header of a list of businesses, with key figures and a menu to sort the list. */
export function BusinessResultsHeader({
  ref,
  results,
  isSaved = false,
  start,
  children,
}: ResultsHeadProps) {
  const market = useMarketPanel()
  const sort = useSearchTabState((searchTab) => searchTab.sort)
  const average = getAverageRating(results)
  const [count, phoneCount, ...otherFigures] = summarizeBusinessResults(results)
  return (
    <div ref={ref} className="qv-market-results-head">
      {start}
      <p>
        {isSaved && (
          <span className="qv-market-source qv-market-more">
            <UiIcon name="save" /> Saved •
          </span>
        )}
        {count} • {phoneCount}
        <span className="qv-market-more">
          {otherFigures.map((figure) => ` • ${figure}`)}
          {average && (
            <>
              {' • '}
              <span className="qv-market-average">
                Avg <Rating value={average} />
              </span>
            </>
          )}
        </span>
      </p>
      {children}
      <Select
        aria-label="Sort results"
        assistantFieldName="ts.sortBy"
        value={sort}
        onChange={(next) => market.changeCurrentSearchTab({ sort: next })}
        options={SORTS}
      />
    </div>
  )
}

interface RowsProps {
  entries: readonly Entry[]
  /**
   * Identifies the list of businesses. When the key changes, the list starts with only its first
   * rows again, and renders more as the user scrolls.
   */
  listKey: string
  renderEntry: (entry: Entry) => ReactNode
}

const FIRST_ROWS = 50

/**
 * Rows for a list of businesses. More rows are rendered as the user scrolls, because imported lists
 * can have thousands.
 */
export function BusinessRows({ entries, listKey, renderEntry }: RowsProps) {
  const sort = useSearchTabState((searchTab) => searchTab.sort)
  const openTarget = useSearchTabState((searchTab) => searchTab.openTarget)
  const sorted = useMemo(() => sortBusinesses(entries, sort), [entries, sort])
  const market = useMarketPanel()
  const [initialOpenKey] = useState(() => getCurrentSearchTab(market.store.getState()).expandedKey)
  // The first rows have to include the business that was expanded before, and the one at which the
  // list was opened. Otherwise, it would be impossible to scroll to them.
  const lastIndexToShow = sorted.findLastIndex(
    ({ key, business }) =>
      key === initialOpenKey || (openTarget?.businessId && business.id === openTarget.businessId),
  )
  const renderedBusinesses = useIncrementallyRenderedList(
    sorted,
    `${listKey} ${sort} ${openTarget?.openedAt ?? ''}`,
    Math.max(FIRST_ROWS, lastIndexToShow + 10),
  )
  const list = useRef<HTMLUListElement>(null)
  const scrollToOpened = useEffectEvent(() => {
    const row = list.current?.children[sorted.findIndex(({ key }) => key === initialOpenKey)]
    row?.scrollIntoView({ block: 'start' })
  })
  // When the user returns from the deep dives, scroll to the business that was expanded before.
  useEffect(() => scrollToOpened(), [])
  useFocusOpenedBusiness(list, openTarget?.businessId ?? null, openTarget?.openedAt ?? 0)
  return (
    <>
      <List ref={list} aria-label="Businesses">
        {renderedBusinesses.items.map(renderEntry)}
      </List>
      <LoadMoreAtListEnd list={renderedBusinesses} />
    </>
  )
}

/** Token of the last opened list whose business got the focus. */
let lastFocusedToken = 0

/**
 * If a list was opened at one of its businesses, moves the focus there. This happens only once each
 * time the list is opened.
 */
function useFocusOpenedBusiness(
  list: RefObject<HTMLUListElement | null>,
  resultId: number | null,
  openToken: number,
) {
  useEffect(() => {
    if (!resultId || openToken === lastFocusedToken) return
    const row = list.current?.querySelector<HTMLElement>(`[data-mi-result-id="${resultId}"]`)
    if (!row) return
    lastFocusedToken = openToken
    row.scrollIntoView({ block: 'start' })
    moveFocusIfInPanelOrLost(row)
  }, [list, resultId, openToken])
}

/** Shows why the last search, save or deep dive failed. */
export function SearchTabError() {
  const market = useMarketPanel()
  const error = useSearchTabState((searchTab) => searchTab.error)
  return (
    <ErrorNotices
      actionRunner={{ error, clearError: () => market.changeCurrentSearchTab({ error: null }) }}
    />
  )
}
