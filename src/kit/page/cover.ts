/** What lies over each other: the conversation, and what opens at the page's side. */
const SHEETS = 'main, [data-qv-at-side]'

const covers = new Set<HTMLElement>()
/** What is out of reach because of them. */
const covered = new Set<HTMLElement>()

/**
 * Takes what lies below out of reach for as long as `cover` is as wide as the window, and what is
 * marked `data-qv-ground` beside it at any width. Call the result before the focus goes back there.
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

/** Of all that lies at the page's side, marked `data-qv-at-side`, what was opened last is on top. */
export function bringToFront(element: HTMLElement): void {
  const others = sheets().filter((each) => each !== element)
  const highest = Math.max(0, ...others.map(layerOf))
  if (highest >= layerOf(element)) element.style.zIndex = String(highest + 1)
  layOut()
}

/** What is on top at the page's side, while anything is open there. */
export const frontSheet = (): HTMLElement | undefined =>
  openSheets()
    .toSorted((one, other) => layerOf(one) - layerOf(other))
    .at(-1)

/** All that is open there, without what is just leaving. */
export const openSheets = (): HTMLElement[] =>
  sheets().filter((each) => each.matches('[data-qv-at-side]:not([data-kept], [data-leaving])'))

/** Whether nobody sees it, since something that was opened later lies over it, or it is leaving. */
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

/** The rest of the panel or dialog that it stands in. */
function besideIn(element: HTMLElement): HTMLElement[] {
  const { parentElement: parent } = element
  if (!parent || element.matches(`body, dialog, ${SHEETS}`)) return []
  const neighbours = Array.from(parent.children).filter((each) => each !== element)
  return [...(neighbours as HTMLElement[]), ...besideIn(parent)]
}

const sheets = () => Array.from(document.querySelectorAll<HTMLElement>(SHEETS))

/** The browser's own top layer is above all. */
const layerOf = (element: HTMLElement) =>
  element.popover ? Infinity : Number(getComputedStyle(element).zIndex) || 0
