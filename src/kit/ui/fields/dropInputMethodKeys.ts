/**
 * Whoever writes Japanese or Chinese ends a conversion with Enter, drops it with Escape and chooses with
 * arrows: these keys mean nothing to the field, which would take half a word. Safari tells of the one
 * that ends it only by its code.
 */
export function dropInputMethodKeys(): () => void {
  const controller = new AbortController()
  const drop = (event: KeyboardEvent) => {
    if (event.isComposing || event.keyCode === 229) event.stopPropagation()
  }
  window.addEventListener('keydown', drop, { capture: true, signal: controller.signal })
  return () => controller.abort()
}
