// The start page and its cards usually show only the first part of their content. Here, the visible
// part is shortened so that it ends after a whole row, instead of cutting off a line of text.

/** Elements that should be visible as a whole. */
const ROWS = 'li, p, h2, h3, header, footer, summary, button, select'

/** An element that is higher contains several rows. */
const MAX_ROW_HEIGHT_PX = 80

/** A larger gap would stand out more than a cut-off row. Then nothing is hidden. */
const MAX_HIDDEN_PX = 96

/**
 * Hides the last visible row of the start page if it would be cut off. Scrolling shows it again.
 * Returns a function that stops this.
 */
export function hideCutOffRowOfStartPage(dashboard: HTMLElement): () => void {
  const page = findScrollParent(dashboard)
  let frame = 0

  function updateHiddenPart() {
    page.style.removeProperty('--qv-hidden-rows')
    const isScrollable = page.scrollHeight > page.clientHeight
    if (!isScrollable || page.scrollTop > 0) return
    const height = page.getBoundingClientRect().bottom - dashboard.getBoundingClientRect().top
    const hidden = height - getHeightOfWholeRows(dashboard, height)
    if (hidden <= MAX_HIDDEN_PX) page.style.setProperty('--qv-hidden-rows', `${hidden}px`)
  }
  const scheduleUpdate = () => {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(updateHiddenPart)
  }

  const resizeObserver = new ResizeObserver(scheduleUpdate)
  resizeObserver.observe(page)
  resizeObserver.observe(dashboard)
  const mutationObserver = new MutationObserver(scheduleUpdate)
  mutationObserver.observe(dashboard, { childList: true, subtree: true })
  const controller = new AbortController()
  page.addEventListener('scroll', scheduleUpdate, controller)
  // The page moves while it appears, so measure again when it has its final position.
  page.addEventListener('animationend', scheduleUpdate, controller)
  return () => {
    cancelAnimationFrame(frame)
    resizeObserver.disconnect()
    mutationObserver.disconnect()
    controller.abort()
    page.style.removeProperty('--qv-hidden-rows')
  }
}

/**
 * Returns the height at which the visible part of a container should end: `maxHeight`, or less if a
 * row would be cut off there.
 */
export function getHeightOfWholeRows(container: HTMLElement, maxHeight: number): number {
  const rows = measureRows(container)
  let height = maxHeight
  for (;;) {
    const cutOffRows = rows.filter(
      (row) => isCutOff(row, height) && !isHiddenByCard(row.element, container),
    )
    if (cutOffRows.length === 0) return height
    // End above these rows. This may cut off another row, for example in the next column.
    height = Math.min(...cutOffRows.map(({ top }) => top))
  }
}

interface MeasuredRow {
  element: Element
  /** Distance in pixels from the start of the container's content. */
  top: number
  bottom: number
}

function measureRows(container: HTMLElement): MeasuredRow[] {
  const contentTop = container.getBoundingClientRect().top - container.scrollTop
  return Array.from(container.querySelectorAll(ROWS), (element) => {
    const { top, bottom } = element.getBoundingClientRect()
    return { element, top: top - contentTop, bottom: bottom - contentTop }
  }).filter(({ top, bottom }) => bottom - top < MAX_ROW_HEIGHT_PX)
}

function isCutOff({ element, top, bottom }: MeasuredRow, height: number): boolean {
  if (top >= height || bottom <= height) return false
  // The empty space below the row's text may be cut off.
  const textBottom = bottom - parseFloat(getComputedStyle(element).paddingBottom)
  return textBottom > height + 1
}

/** Returns whether a row is in a card that has to be scrolled to show it. */
function isHiddenByCard(row: Element, container: HTMLElement): boolean {
  const card = row.closest('.qv-module-body')
  if (!card || card === container) return false
  return row.getBoundingClientRect().top >= card.getBoundingClientRect().bottom
}

function findScrollParent(element: HTMLElement): HTMLElement {
  let parent = element.parentElement
  while (parent && getComputedStyle(parent).overflowY === 'visible') parent = parent.parentElement
  return parent ?? document.documentElement
}
