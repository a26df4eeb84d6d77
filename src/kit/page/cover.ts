/** Areas that can cover each other: the conversation, and the panels at the side of the page. */
const SHEETS = 'main, [data-qv-at-side]'

const covers = new Set<HTMLElement>()
/** The elements that are inert because of them. */
const covered = new Set<HTMLElement>()

/**
 * Makes everything below an element inert while it is as wide as the window. Elements next to it
 * that are marked `data-qv-ground` are inert at any width. Call the returned function before
 * restoring the focus.
 */
export function cover(element: HTMLElement): () => void {
  const watcher = new ResizeObserver(layOut)
  watcher.observe(element)
  covers.add(element)
  layOut()
  return () => {
    watcher.disconnect()
    covers.delete(element)
    layOut()
  }
}

/** Puts an element on top of all others that are marked `data-qv-at-side`. */
export function bringToFront(element: HTMLElement): void {
  const others = sheets().filter((each) => each !== element)
  const highest = Math.max(0, ...others.map(layerOf))
  if (highest >= layerOf(element)) element.style.zIndex = String(highest + 1)
  layOut()
}

/** Returns the top panel at the side of the page, if any is open. */
export const frontSheet = (): HTMLElement | undefined =>
  openSheets()
    .toSorted((one, other) => layerOf(one) - layerOf(other))
    .at(-1)

/** Returns all open panels, except for those that are closing. */
export const openSheets = (): HTMLElement[] =>
  sheets().filter((each) => each.matches('[data-qv-at-side]:not([data-kept], [data-leaving])'))

/** Whether the user can't see an element, because a newer one covers it or it is closing. */
export function isCovered(element: Element): boolean {
  if (element.closest('[inert], [data-kept], [data-leaving]')) return true
  const sheet = element.closest<HTMLElement>('[data-qv-at-side]')
  const front = frontSheet()
  return Boolean(sheet && front && sheet !== front && sheet.offsetWidth <= front.offsetWidth)
}

function layOut() {
  const below = new Set([...covers].flatMap(whatLiesBelow))
  for (const element of [...covered])
    if (!below.has(element)) {
      covered.delete(element)
      element.inert = false
    }
  for (const element of below)
    if (!element.inert) {
      covered.add(element)
      element.inert = true
    }
}

function whatLiesBelow(element: HTMLElement): HTMLElement[] {
  const isFull = element.offsetWidth >= window.innerWidth - 1
  const layer = layerOf(element)
  const others = sheets().filter((each) => !each.contains(element) && layerOf(each) < layer)
  const beside = besideIn(element)
  return isFull
    ? [...others, ...beside]
    : beside.filter((neighbour) => neighbour.matches('[data-qv-ground]'))
}

/** Returns the rest of the panel or dialog that contains the element. */
function besideIn(element: HTMLElement): HTMLElement[] {
  const { parentElement: parent } = element
  if (!parent || element.matches(`body, dialog, ${SHEETS}`)) return []
  const neighbours = Array.from(parent.children).filter((each) => each !== element)
  return [...(neighbours as HTMLElement[]), ...besideIn(parent)]
}

const sheets = () => Array.from(document.querySelectorAll<HTMLElement>(SHEETS))

/** Popovers are in the browser's top layer, above everything else. */
const layerOf = (element: HTMLElement) =>
  element.popover ? Infinity : Number(getComputedStyle(element).zIndex) || 0
