const FIELD = 'input, textarea'
/** One of these is quickly drawn anew, unlike a page with a thousand messages. */
const PART = 'article, aside, dialog'

/**
 * Browsers copy words with their colours: white ones on dark bars, in the mail to a customer. So all is
 * dark on clear while they read it, which is over before the next frame.
 */
export function copyWithoutTheme(): void {
  document.addEventListener('copy', ({ target, defaultPrevented }) => {
    // From a field the words go alone.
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
      // The colours come back before anything may glide again.
      part.dataset['qvCopied'] = 'before'
      requestAnimationFrame(() => delete part.dataset['qvCopied'])
    })
  })
}

/** What shows through behind it. */
function* groundsOf({ parentElement }: HTMLElement): Generator<HTMLElement> {
  for (let at = parentElement; at; at = at.parentElement) yield at
}
