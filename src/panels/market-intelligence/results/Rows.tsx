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
import { Failures, List, ListEnd, Select } from '../../../kit/ui/index.ts'
import { averageRating, figuresOf, inOrder, SORTS, type Business, type Entry } from '../records.ts'
import { moveFocusTo } from '../moveFocusTo.ts'
import { currentSlot } from '../state.ts'
import { useMarketPanel, useSlot } from '../useMarket.ts'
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
  const sort = useSlot((slot) => slot.sort)
  const average = averageRating(results)
  const [count, reachable, ...others] = figuresOf(results)
  return (
    <div ref={ref} className="qv-market-results-head">
      {start}
      <p>
        {isSaved && (
          <span className="qv-market-source qv-market-more">
            <UiIcon name="save" /> Saved •
          </span>
        )}
        {count} • {reachable}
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
  draw: (entry: Entry) => ReactNode
}

const FIRST_ROWS = 50

/**
 * Imported lists can have thousands of businesses, so rows are only rendered as the user scrolls.
 */
export function Rows({ entries, subject, draw }: RowsProps) {
  const sort = useSlot((slot) => slot.sort)
  const place = useSlot((slot) => slot.place)
  const sorted = useMemo(() => inOrder(entries, sort), [entries, sort])
  const market = useMarketPanel()
  const [opened] = useState(() => currentSlot(market.store.getState()).openKey)
  const at = sorted.findLastIndex(
    ({ key, business }) => key === opened || (place?.resultId && business.id === place.resultId),
  )
  const part = useGrowingList(
    sorted,
    `${subject} ${sort} ${place?.token ?? ''}`,
    Math.max(FIRST_ROWS, at + 10),
  )
  const list = useRef<HTMLUListElement>(null)
  const comeBack = useEffectEvent(() => {
    const row = list.current?.children[sorted.findIndex(({ key }) => key === opened)]
    row?.scrollIntoView({ block: 'start' })
  })
  // Scroll to the expanded business when the user returns from its report.
  useEffect(() => comeBack(), [])
  useFocusOn(list, place?.resultId ?? null, place?.token ?? 0)
  return (
    <>
      <List ref={list} aria-label="Businesses">
        {part.items.map(draw)}
      </List>
      <ListEnd list={part} />
    </>
  )
}

let lastFocused = 0

/** Moves the focus to the business that a notice is about, once each time the list is opened. */
function useFocusOn(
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
  const error = useSlot((slot) => slot.error)
  return <Failures action={{ error, clearError: () => market.change({ error: null }) }} />
}
