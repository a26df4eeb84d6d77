import { useCallback, useState } from 'react'

/**
 * Makes the scrollable part of a card end after a whole row, and makes it focusable if it scrolls,
 * so that keyboard users can scroll it. The element with `ref` has to fill the rest of the card
 * (`flex: 1`), and its only child has to contain the rows.
 */
export function useScrollableRows() {
  const [isScrollable, setScrollable] = useState(false)
  const ref = useCallback((body: HTMLDivElement | null) => {
    if (!body?.parentElement || !body.firstElementChild) return undefined
    const observer = new ResizeObserver(() => {
      const availableHeight = getAvailableHeight(body)
      const heightOfWholeRows = getHeightOfWholeRows(body, availableHeight)
      setScrollable(body.scrollHeight > availableHeight)
      // `body` fills the rest of the card, so this margin makes it shorter.
      body.style.marginBlockEnd = `${availableHeight - heightOfWholeRows}px`
    })
    // Don't observe `body` itself, because its height is changed here.
    observer.observe(body.parentElement)
    observer.observe(body.firstElementChild)
    return () => observer.disconnect()
  }, [])
  return { ref, tabIndex: isScrollable ? 0 : undefined }
}

/** Returns the height that `body` has without the margin that `useScrollableRows` gives it. */
const getAvailableHeight = (body: HTMLElement): number =>
  body.clientHeight + (parseFloat(body.style.marginBlockEnd) || 0)

/** Elements that shouldn't be cut off in the middle. Some of them contain others. */
const ROWS = 'li, p, h3, summary, header'

/** Elements in collapsed sections aren't visible, but have a position. */
const COLLAPSED_CONTENT = 'details:not([open]) > :not(summary)'

/** The empty space below the text of the last row may be cut off. */
const SPACE_BELOW_ROW_PX = 4

/** Returns `maxHeight`, or the height above the first row that would be cut off there. */
function getHeightOfWholeRows(body: HTMLElement, maxHeight: number): number {
  const topOfScrolledContent = body.getBoundingClientRect().top - body.scrollTop
  for (const row of body.querySelectorAll(ROWS)) {
    if (row.closest(COLLAPSED_CONTENT)) continue
    const { top, bottom, height } = row.getBoundingClientRect()
    const isCutOff = bottom - topOfScrolledContent > maxHeight + SPACE_BELOW_ROW_PX
    // Hiding a tall element could leave half of the card empty. If it contains rows, the loop also
    // checks these.
    const isTooTallToHide = height >= maxHeight / 2
    if (isCutOff && !isTooTallToHide)
      // There is space between rows, so this row can begin below `maxHeight`.
      return Math.min(top - topOfScrolledContent, maxHeight)
  }
  return maxHeight
}
