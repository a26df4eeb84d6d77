const FIELD = 'input, textarea'
/** Restyling one of these is fast, unlike restyling a page with a thousand messages. */
const PART = 'article, aside, dialog'

/**
 * Browsers copy text with its colors, so an email to a customer could contain white text on dark
 * bars. While the browser copies, all text is dark and has no background. This ends before the next
 * frame.
 */
export function copyWithoutTheme(): void {
  document.addEventListener('copy', ({ target, defaultPrevented }) => {
    // From a field, browsers only copy plain text.
    if (defaultPrevented || (target instanceof Element && target.matches(FIELD))) return
    const selection = document.getSelection()
    if (!selection?.rangeCount) return
    const { commonAncestorContainer: all } = selection.getRangeAt(0)
    const element = all instanceof Element ? all : all.parentElement
    const part = element?.closest<HTMLElement>(PART) ?? document.documentElement
    const grounds = [...groundsOf(part)]
    part.dataset['qvCopied'] = 'now'
    for (const ground of grounds) ground.dataset['qvCopied'] = 'ground'
    requestAnimationFrame(() => {
      for (const ground of grounds) delete ground.dataset['qvCopied']
      // Restore the colors before re-enabling transitions.
      part.dataset['qvCopied'] = 'before'
      requestAnimationFrame(() => delete part.dataset['qvCopied'])
    })
  })
}

/** Returns all elements that may be visible behind this one. */
function* groundsOf({ parentElement }: HTMLElement): Generator<HTMLElement> {
  for (let at = parentElement; at; at = at.parentElement) yield at
}
