/**
 * Whoever writes Japanese or Chinese ends a conversion with Enter, drops it with Escape and chooses with
 * arrows: these keys mean nothing to the field, which would take half a word.
 */
export function dropInputMethodKeys(): () => void {
  const controller = new AbortController()
  const drop = (event: KeyboardEvent) => {
    if (isTaken(event)) event.stopPropagation()
  }
  window.addEventListener('keydown', drop, { capture: true, signal: controller.signal })
  return () => controller.abort()
}

/**
 * Safari tells of the key that ends a conversion only by its code. Android's keyboards convert each word
 * that is typed, in every language: what they take for themselves has that code, too, and Enter is Enter.
 */
const isTaken = ({ keyCode, isComposing }: KeyboardEvent) =>
  keyCode === 229 || (isComposing && !/Android/.test(navigator.userAgent))
