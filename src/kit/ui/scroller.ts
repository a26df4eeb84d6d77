const BODIES = '.qv-panel-body, .qv-dialog-body'

/** What scrolls the panel or dialog around: its body, or on a low page the whole of it. */
export function scrollerOf(part: Element | null | undefined): Element | null {
  const body = part?.closest(BODIES) ?? null
  return document.documentElement.hasAttribute('data-qv-low') ? (body?.parentElement ?? null) : body
}

/** Lets a page become low or high, while all that is read in panels stays where it is. */
export function keepPlaces(change: () => void): void {
  const putBack = notePlaces(document)
  change()
  putBack()
}

/** Where the panels and dialogs in `root` are scrolled to. The answer puts them back there. */
export function notePlaces(root: ParentNode): () => void {
  const places = Array.from(root.querySelectorAll(BODIES), (body) => ({
    body,
    top: scrollerOf(body)?.scrollTop ?? 0,
  }))
  return () => {
    for (const { body, top } of places) scrollerOf(body)?.scrollTo({ top, behavior: 'instant' })
  }
}
