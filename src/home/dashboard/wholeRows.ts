const ROWS = 'li, p, h2, h3, header, footer, summary, button, select'

/** Higher elements contain several rows. */
const MAX_ROW_HEIGHT_PX = 80

/** If more than this would be hidden, rows are cut off instead. */
const MAX_HIDDEN_PX = 96

/**
 * Returns the greatest height, up to `height`, at which the visible part of a container can end
 * without cutting off a row in the middle.
 */
export function getHeightOfWholeRows(container: HTMLElement, height: number): number {
  const start = container.getBoundingClientRect().top - container.scrollTop
  const rows = Array.from(container.querySelectorAll(ROWS), (element) => {
    const { top, bottom } = element.getBoundingClientRect()
    return { element, top: top - start, bottom: bottom - start }
  }).filter(({ top, bottom }) => bottom - top < MAX_ROW_HEIGHT_PX)
  for (let end = height; ;) {
    const cutOffRows = rows.filter(
      ({ element, top, bottom }) =>
        top < end &&
        bottom > end &&
        // The space below the text may be cut off.
        bottom - parseFloat(getComputedStyle(element).paddingBottom) > end + 1 &&
        !isHiddenByCard(element, container),
    )
    if (cutOffRows.length === 0) return end
    end = Math.min(...cutOffRows.map(({ top }) => top))
  }
}

/** Returns whether a row is further down in a card that scrolls. */
function isHiddenByCard(row: Element, container: HTMLElement): boolean {
  const card = row.closest('.qv-module-body')
  if (!card || card === container) return false
  return row.getBoundingClientRect().top >= card.getBoundingClientRect().bottom
}

/**
 * Lets the visible part of the start page end after a whole row, until the user scrolls. Returns a
 * function that stops this.
 */
export function endPageAfterWholeRow(dashboard: HTMLElement): () => void {
  const page = findScrollParent(dashboard)
  let frame = 0

  function updatePageEnd() {
    page.style.removeProperty('--qv-hidden-rows')
    if (page.scrollTop > 0 || page.scrollHeight <= page.clientHeight) return
    const height = page.getBoundingClientRect().bottom - dashboard.getBoundingClientRect().top
    const hidden = height - getHeightOfWholeRows(dashboard, height)
    if (hidden <= MAX_HIDDEN_PX) page.style.setProperty('--qv-hidden-rows', `${hidden}px`)
  }
  const scheduleUpdate = () => {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(updatePageEnd)
  }

  const resizeObserver = new ResizeObserver(scheduleUpdate)
  resizeObserver.observe(page)
  resizeObserver.observe(dashboard)
  const mutationObserver = new MutationObserver(scheduleUpdate)
  mutationObserver.observe(dashboard, { childList: true, subtree: true })
  const controller = new AbortController()
  page.addEventListener('scroll', scheduleUpdate, controller)
  // While the page appears, it isn't at its final position.
  page.addEventListener('animationend', scheduleUpdate, controller)
  return () => {
    cancelAnimationFrame(frame)
    resizeObserver.disconnect()
    mutationObserver.disconnect()
    controller.abort()
    page.style.removeProperty('--qv-hidden-rows')
  }
}

function findScrollParent(element: HTMLElement): HTMLElement {
  let parent = element.parentElement
  while (parent && getComputedStyle(parent).overflowY === 'visible') parent = parent.parentElement
  return parent ?? document.documentElement
}
