import { startTransition, useEffect, useEffectEvent, useState } from 'react'
import { useIsPrinting } from '../../../kit/ui/index.ts'
import { isCtrlOrCmdShortcut } from '../../../lib/keys.ts'

export interface RowRange {
  from: number
  to: number
}

/**
 * Number of rows that are added at each end of the rendered part in one step, while the page is
 * searched. Rendering all at once would block the page.
 */
const ROWS_PER_STEP = 10

interface Search {
  /** The rows that were near the visible area when the search started. */
  nearbyRows: RowRange
  /** Number of rows to render before and after `nearbyRows`. Infinity once all are rendered. */
  extraRows: number
}

/**
 * Returns the rows to render while the page is printed or searched, because browsers don't find
 * messages that aren't in the DOM. Null if the rows near the visible area are enough.
 *
 * A search starts with the rows of `getNearbyRows` and adds the others step by step. They stay
 * rendered, because browsers don't report when a search ends.
 */
export function usePrintOrSearchRows(
  rowCount: number,
  getNearbyRows: () => RowRange,
): RowRange | null {
  const isPrinting = useIsPrinting()
  const [search, setSearch] = useState<Search | null>(null)
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (!search && isCtrlOrCmdShortcut('f', event) && !event.defaultPrevented)
      startTransition(() => setSearch({ nearbyRows: getNearbyRows(), extraRows: ROWS_PER_STEP }))
  })
  useEffect(() => {
    window.addEventListener('keydown', handleKeyDown)
    return () => window.removeEventListener('keydown', handleKeyDown)
  }, [])

  const searchRows = search && getRowsToSearch(search, rowCount)
  const areAllRowsRendered = searchRows?.from === 0 && searchRows.to === rowCount - 1
  // Render the next rows after each step. `setSearch` runs this effect again.
  useEffect(() => {
    if (!search || search.extraRows === Infinity) return
    // Once all rows are rendered, remove the limit, so that messages that arrive later are
    // rendered, too.
    const extraRows = areAllRowsRendered ? Infinity : search.extraRows + ROWS_PER_STEP
    startTransition(() => setSearch({ ...search, extraRows }))
  }, [search, areAllRowsRendered])

  return isPrinting ? { from: 0, to: rowCount - 1 } : searchRows
}

const getRowsToSearch = ({ nearbyRows, extraRows }: Search, rowCount: number): RowRange => ({
  from: Math.max(0, nearbyRows.from - extraRows),
  to: Math.min(rowCount - 1, nearbyRows.to + extraRows),
})
