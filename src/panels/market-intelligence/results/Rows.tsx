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
import { useGrowingList } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { ErrorNotices, List, ListEnd, Select } from '../../../kit/ui/index.ts'
import {
  averageRating,
  getFigures,
  sortEntries,
  SORTS,
  type Business,
  type Entry,
} from '../records.ts'
import { moveFocusTo } from '../moveFocusTo.ts'
import { getCurrentSlot } from '../state.ts'
import { useMarketPanel, useSlotState } from '../useMarket.ts'
import { Rating } from './Rating.tsx'

interface ResultsHeadProps {
  ref?: Ref<HTMLDivElement> | undefined
  results: readonly Business[]
  isSaved?: boolean
  start?: ReactNode
  children?: ReactNode
}

/** Figures about the results, and the sort order. */
export function ResultsHead({ ref, results, isSaved = false, start, children }: ResultsHeadProps) {
  const market = useMarketPanel()
  const sort = useSlotState((slot) => slot.sort)
  const average = averageRating(results)
  const [count, phoneCount, ...others] = getFigures(results)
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
          {others.map((figure) => ` • ${figure}`)}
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
        field="ts.sortBy"
        value={sort}
        onChange={(next) => market.change({ sort: next })}
        options={SORTS}
      />
    </div>
  )
}

interface RowsProps {
  entries: readonly Entry[]
  /** Identifies the list. When it changes, the rows start at the top again. */
  subject: string
  renderEntry: (entry: Entry) => ReactNode
}

const FIRST_ROWS = 50

/**
 * Imported lists can have thousands of businesses, so rows are only rendered as the user scrolls.
 */
export function Rows({ entries, subject, renderEntry }: RowsProps) {
  const sort = useSlotState((slot) => slot.sort)
  const openTarget = useSlotState((slot) => slot.openTarget)
  const sorted = useMemo(() => sortEntries(entries, sort), [entries, sort])
  const market = useMarketPanel()
  const [initialOpenKey] = useState(() => getCurrentSlot(market.store.getState()).openKey)
  const openedIndex = sorted.findLastIndex(
    ({ key, business }) =>
      key === initialOpenKey || (openTarget?.resultId && business.id === openTarget.resultId),
  )
  const growing = useGrowingList(
    sorted,
    `${subject} ${sort} ${openTarget?.token ?? ''}`,
    Math.max(FIRST_ROWS, openedIndex + 10),
  )
  const list = useRef<HTMLUListElement>(null)
  const scrollToOpened = useEffectEvent(() => {
    const row = list.current?.children[sorted.findIndex(({ key }) => key === initialOpenKey)]
    row?.scrollIntoView({ block: 'start' })
  })
  // Scroll to the expanded business when the user returns from its report.
  useEffect(() => scrollToOpened(), [])
  useFocusResult(list, openTarget?.resultId ?? null, openTarget?.token ?? 0)
  return (
    <>
      <List ref={list} aria-label="Businesses">
        {growing.items.map(renderEntry)}
      </List>
      <ListEnd list={growing} />
    </>
  )
}

let lastFocused = 0

/** Moves the focus to the business that a notice is about, once each time the list is opened. */
function useFocusResult(
  list: RefObject<HTMLUListElement | null>,
  resultId: number | null,
  token: number,
) {
  useEffect(() => {
    if (!resultId || token === lastFocused) return
    const row = list.current?.querySelector<HTMLElement>(`[data-mi-result-id="${resultId}"]`)
    if (!row) return
    lastFocused = token
    row.scrollIntoView({ block: 'start' })
    moveFocusTo(row)
  }, [list, resultId, token])
}

/** Shows why the last search, save or deep dive failed. */
export function SlotError() {
  const market = useMarketPanel()
  const error = useSlotState((slot) => slot.error)
  return <ErrorNotices action={{ error, clearError: () => market.change({ error: null }) }} />
}
