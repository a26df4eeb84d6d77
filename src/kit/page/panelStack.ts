/** Areas that can cover each other: the conversation, and the panels at the side of the page. */
const STACKED_AREAS = 'main, [data-qv-at-side]'

const coveringElements = new Set<HTMLElement>()
/** The elements that are inert because one of `coveringElements` covers them. */
const inertElements = new Set<HTMLElement>()

/**
 * Makes the elements that an element covers inert. If it is as wide as the window, these are all
 * elements behind it. Otherwise, they are only those in the same panel that are marked
 * `data-qv-ground`. Call the returned function, which undoes this, before restoring the focus.
 */
export function makeCoveredElementsInert(coveringElement: HTMLElement): () => void {
  const watcher = new ResizeObserver(updateInertElements)
  watcher.observe(coveringElement)
  coveringElements.add(coveringElement)
  updateInertElements()
  return () => {
    watcher.disconnect()
    coveringElements.delete(coveringElement)
    updateInertElements()
  }
}

/** Brings the conversation or a side panel in front of the others. */
export function bringElementToFront(element: HTMLElement): void {
  const otherAreas = getConversationAndSidePanels().filter((each) => each !== element)
  const highest = Math.max(0, ...otherAreas.map(getZIndex))
  if (highest >= getZIndex(element)) element.style.zIndex = String(highest + 1)
  updateInertElements()
}

/** Returns the top panel at the side of the page, if any is open. */
export const getTopPanel = (): HTMLElement | undefined =>
  getOpenSidePanels()
    .toSorted((one, other) => getZIndex(one) - getZIndex(other))
    .at(-1)

/** Returns all open panels, except for those that are closing. */
export const getOpenSidePanels = (): HTMLElement[] =>
  getConversationAndSidePanels().filter((each) =>
    each.matches('[data-qv-at-side]:not([data-kept], [data-leaving])'),
  )

/** Returns whether an element is in a panel that is closing or covered by a newer panel. */
export function isInCoveredOrClosingPanel(element: Element): boolean {
  if (element.closest('[inert], [data-kept], [data-leaving]')) return true
  const panel = element.closest<HTMLElement>('[data-qv-at-side]')
  const topPanel = getTopPanel()
  return Boolean(
    panel && topPanel && panel !== topPanel && panel.offsetWidth <= topPanel.offsetWidth,
  )
}

function updateInertElements() {
  const elementsBelow = new Set([...coveringElements].flatMap(getElementsBehind))
  for (const element of [...inertElements])
    if (!elementsBelow.has(element)) {
      inertElements.delete(element)
      element.inert = false
    }
  for (const element of elementsBelow)
    if (!element.inert) {
      inertElements.add(element)
      element.inert = true
    }
}

function getElementsBehind(element: HTMLElement): HTMLElement[] {
  const isFullWidth = element.offsetWidth >= window.innerWidth - 1
  const layer = getZIndex(element)
  const others = getConversationAndSidePanels().filter(
    (each) => !each.contains(element) && getZIndex(each) < layer,
  )
  const siblings = getOtherElementsInPanel(element)
  return isFullWidth
    ? [...others, ...siblings]
    : siblings.filter((neighbour) => neighbour.matches('[data-qv-ground]'))
}

/**
 * Returns the siblings of the element and of its ancestors, within the panel or dialog that
 * contains it.
 */
function getOtherElementsInPanel(element: HTMLElement): HTMLElement[] {
  const { parentElement: parent } = element
  if (!parent || element.matches(`body, dialog, ${STACKED_AREAS}`)) return []
  const neighbours = Array.from(parent.children).filter((each) => each !== element)
  return [...(neighbours as HTMLElement[]), ...getOtherElementsInPanel(parent)]
}

const getConversationAndSidePanels = () =>
  Array.from(document.querySelectorAll<HTMLElement>(STACKED_AREAS))

/**
 * Returns the `z-index` of an element. It is infinite for popovers, because they are in the
 * browser's top layer, above everything else.
 */
const getZIndex = (element: HTMLElement) =>
  element.popover ? Infinity : Number(getComputedStyle(element).zIndex) || 0
