import { trackRowMovementDuringUpdate } from '../page/rowMovement.ts'
import { isVerticallyScrollable, rememberRowPosition } from './rememberRowPosition.ts'

/**
 * Time after a pointer movement during which the user may be about to click. Rows under the pointer
 * must not move then.
 */
const CLICK_WITHIN_MS = 500

/**
 * Keeps the rows of lists in `root` where they are on the screen when an update inserts others
 * above them: remembers where they are before the update renders, and scrolls them back afterwards.
 * Calls `onRowKept` with the scroll container of each row that was kept in place.
 */
export function createRowKeeper(root: Element, onRowKept: (scroller: Element) => void) {
  let lastPointerMove: MouseEvent | null = null
  const rememberLastPointerMove = (event: Event) => {
    if (event instanceof MouseEvent) lastPointerMove = event
  }
  root.addEventListener('pointermove', rememberLastPointerMove, { capture: true, passive: true })

  /** Scrolls the rows back after an update. Null if no update is about to render. */
  let restorePendingRows: (() => void) | null = null
  let renderTimer: ReturnType<typeof setTimeout> | undefined

  /** If another update follows before the rows are restored, this waits for that one, too. */
  function restoreRowsAfterRender() {
    // The new data is set right after this call, and TanStack Query renders it in a timeout that
    // starts then. The microtask makes our timeout start after that one.
    queueMicrotask(() => {
      clearTimeout(renderTimer)
      renderTimer = setTimeout(() => {
        const restoreRows = restorePendingRows
        restorePendingRows = null
        restoreRows?.()
      })
    })
  }

  /** Remembers where the rows are. The returned function scrolls them back. */
  function rememberRows(scrollers: readonly Element[]) {
    const finishMovementTracking = trackRowMovementDuringUpdate(root)
    // Keep the rows in place in lists that are scrolled down, and in a list that the user may be
    // about to click. In other lists, new rows may push the others down.
    const scrollersToKeep = new Set(scrollers.filter(({ scrollTop }) => scrollTop > 0))
    const scrollerAtPointer = findScrollerAtRecentPointer(lastPointerMove)
    if (scrollerAtPointer) scrollersToKeep.add(scrollerAtPointer)
    const keptRows = Array.from(scrollersToKeep, (scroller) => {
      const pointerY = scroller === scrollerAtPointer ? lastPointerMove?.clientY : undefined
      return { scroller, restoreRow: rememberRowPosition(scroller, pointerY) }
    })
    return () => {
      finishMovementTracking()
      for (const { scroller, restoreRow } of keptRows) {
        const wasRowFound = restoreRow()
        if (wasRowFound) onRowKept(scroller)
      }
    }
  }

  return {
    /**
     * Call this right before rendering new data. `scrollers` are the scroll containers in `root`
     * that may be scrolled down. If several parts of the panel are updated one after the other, the
     * first call remembers the rows, and the last one scrolls them back.
     */
    keepRowsInPlace(scrollers: readonly Element[]) {
      if (!restorePendingRows) restorePendingRows = rememberRows(scrollers)
      restoreRowsAfterRender()
    },
    stopTrackingPointer: () =>
      root.removeEventListener('pointermove', rememberLastPointerMove, { capture: true }),
  }
}

/** The scroll container under the pointer, if the pointer has just moved. */
function findScrollerAtRecentPointer(pointerMove: Event | null): Element | null {
  if (!pointerMove || performance.now() - pointerMove.timeStamp > CLICK_WITHIN_MS) return null
  let box = pointerMove.target instanceof Element ? pointerMove.target : null
  while (box && !isVerticallyScrollable(box)) box = box.parentElement
  return box
}
