import { getAncestors } from '../page/focus.ts'

const FIELD = 'input, textarea'
/**
 * If the copied text is in one of these elements, colors are only removed in that element. This is
 * faster than restyling the whole page, which can have a thousand messages.
 */
const PART = 'article, aside, dialog'

/**
 * Browsers copy text with its colors, so an email to a customer could contain white text on dark
 * bars. This makes all text dark and removes its background while the browser copies it. The colors
 * are restored before the next frame, so users don't notice.
 */
export function startRemovingThemeFromCopiedText(): void {
  document.addEventListener('copy', ({ target, defaultPrevented }) => {
    // Ignore text fields, because browsers copy their text without colors.
    if (defaultPrevented || (target instanceof Element && target.matches(FIELD))) return
    const selection = document.getSelection()
    if (!selection?.rangeCount) return
    const { commonAncestorContainer: container } = selection.getRangeAt(0)
    const element = container instanceof Element ? container : container.parentElement
    const part = element?.closest<HTMLElement>(PART) ?? document.documentElement
    // The backgrounds of all ancestors may be visible behind the text.
    const backgrounds = getAncestors(part)
    // `copied.css` has the styles for each value.
    part.dataset['qvCopied'] = 'now'
    for (const element of backgrounds) element.dataset['qvCopied'] = 'ground'
    requestAnimationFrame(() => {
      for (const element of backgrounds) delete element.dataset['qvCopied']
      // Restore the colors, but only re-enable transitions a frame later, so that they don't animate.
      part.dataset['qvCopied'] = 'before'
      requestAnimationFrame(() => delete part.dataset['qvCopied'])
    })
  })
}
