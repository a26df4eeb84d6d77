import { contrastRatio } from '../../lib/colours.ts'

/**
 * Scroll bars, date pickers and other parts that the browser draws come in a light and a dark form.
 * The theme may change at any time: its sheets are style elements in the head.
 */
export function followColourScheme(): void {
  const root = document.documentElement
  const follow = () => {
    root.style.colorScheme = isDark(getComputedStyle(root)) ? 'dark' : 'light'
  }
  follow()
  const observer = new MutationObserver(follow)
  observer.observe(document.head, { childList: true, characterData: true, subtree: true })
}

/** A theme is dark when its text is lighter than its page. */
function isDark(style: CSSStyleDeclaration): boolean {
  const lightness = (name: string) =>
    contrastRatio(style.getPropertyValue(name).trim(), '#000000') ?? 0
  return lightness('--qv-text-primary') > lightness('--qv-bg-base')
}
