const BODIES = '.qv-panel-body, .qv-dialog-body'

/** Returns the element that scrolls around `part`: the body, or on a low page the whole panel. */
export function scrollerOf(part: Element | null | undefined): Element | null {
  const body = part?.closest(BODIES) ?? null
  return document.documentElement.hasAttribute('data-qv-low') ? (body?.parentElement ?? null) : body
}

/** Makes the page low or high, and keeps the scroll positions of all panels. */
export function keepPlaces(change: () => void): void {
  const places = Array.from(document.querySelectorAll(BODIES), (body) => ({
    body,
    top: scrollerOf(body)?.scrollTop ?? 0,
  }))
  change()
  for (const { body, top } of places) scrollerOf(body)?.scrollTo({ top, behavior: 'instant' })
}
