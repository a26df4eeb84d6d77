const SCROLLING_BODIES = '.qv-panel-body, .qv-dialog-body'

/**
 * Returns the element that scrolls around `part`: the body of its panel or dialog, or the whole
 * panel or dialog if the page has little height.
 */
export function findScrollContainer(part: Element | null | undefined): Element | null {
  const body = part?.closest(SCROLLING_BODIES) ?? null
  return document.documentElement.hasAttribute('data-qv-low') ? (body?.parentElement ?? null) : body
}

/**
 * Runs `change`, which sets or removes `data-qv-low` and thereby changes which elements scroll.
 * Then restores the scroll positions of all panels and dialogs.
 */
export function keepScrollPositionsDuring(change: () => void): void {
  const positions = Array.from(document.querySelectorAll(SCROLLING_BODIES), (body) => ({
    body,
    top: findScrollContainer(body)?.scrollTop ?? 0,
  }))
  change()
  for (const { body, top } of positions)
    findScrollContainer(body)?.scrollTo({ top, behavior: 'instant' })
}
