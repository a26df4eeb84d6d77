import { startTransition, useEffect, useEffectEvent, useState } from 'react'
import { useIsPrinting } from '../../../kit/ui/index.ts'
import { isCtrlOrCmdShortcut } from '../../../lib/keys.ts'

export interface RowRange {
  from: number
  to: number
}

/**
 * Number of messages by which the rendered part of the list grows at each end, step by step, while
 * the page is searched. Rendering all at once would block the page.
 */
const STEP = 10

/**
 * Returns the rows to render while the page is printed or searched, because browsers don't find
 * messages that aren't in the DOM. Null if the rows near the visible area are enough.
 *
 * A search starts with the rows of `getNearbyRows` and adds the others step by step.
 */
export function usePrintOrSearchRows(
  rowCount: number,
  getNearbyRows: () => RowRange,
): RowRange | null {
  const isPrinting = useIsPrinting()
  const [searchRange, setSearchRange] = useState<(RowRange & { beyond: number }) | null>(null)
  const isComplete =
    searchRange &&
    searchRange.from <= searchRange.beyond &&
    searchRange.to + searchRange.beyond >= rowCount - 1
  const startSearchOnShortcut = useEffectEvent((event: KeyboardEvent) => {
    if (!searchRange && isCtrlOrCmdShortcut('f', event) && !event.defaultPrevented)
      startTransition(() => setSearchRange({ ...getNearbyRows(), beyond: STEP }))
  })
  useEffect(() => {
    const handleKeyDown = (event: KeyboardEvent) => startSearchOnShortcut(event)
    window.addEventListener('keydown', handleKeyDown)
    return () => window.removeEventListener('keydown', handleKeyDown)
  }, [])
  useEffect(() => {
    if (!searchRange || searchRange.beyond === Infinity) return
    // Once all rows are rendered, remove the limit, so that messages that arrive later are
    // rendered, too.
    const beyond = isComplete ? Infinity : searchRange.beyond + STEP
    startTransition(() => setSearchRange({ ...searchRange, beyond }))
  }, [searchRange, isComplete])

  if (isPrinting) return { from: 0, to: rowCount - 1 }
  return (
    searchRange && {
      from: Math.max(0, searchRange.from - searchRange.beyond),
      to: Math.min(rowCount - 1, searchRange.to + searchRange.beyond),
    }
  )
}
