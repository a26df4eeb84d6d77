const BODIES = '.qv-panel-body, .qv-dialog-body'

/** What scrolls the panel or dialog around: its body, or on a low page the whole of it. */
export function scrollerOf(part: Element | null | undefined): Element | null {
  const body = part?.closest(BODIES) ?? null
  return document.documentElement.hasAttribute('data-qv-low') ? (body?.parentElement ?? null) : body
}

/** Lets a page become low or high, while all that is read in panels stays where it is. */
export function keepPlaces(change: () => void): void {
  const places = Array.from(document.querySelectorAll(BODIES), (body) => ({
    body,
    top: scrollerOf(body)?.scrollTop ?? 0,
  }))
  change()
  for (const { body, top } of places) scrollerOf(body)?.scrollTo({ top, behavior: 'instant' })
}
