import { logIgnoredEvent } from './logIgnoredEvent.ts'

/**
 * Prevents fields from handling keys that are meant for an input method. When typing Japanese or
 * Chinese, Enter confirms a conversion, Escape cancels it, and the arrow keys choose another one.
 */
export function ignoreInputMethodKeys(): () => void {
  const controller = new AbortController()
  const handleKeyDown = (event: KeyboardEvent) => {
    if (!isHandledByInputMethod(event)) return
    event.stopPropagation()
    logIgnoredEvent(event, ignoreInputMethodKeys, 'this key belongs to the input method')
  }
  window.addEventListener('keydown', handleKeyDown, { capture: true, signal: controller.signal })
  return () => controller.abort()
}

/**
 * Returns whether a key press belongs to an input method, for example for Japanese. In Safari, only
 * the key code 229 identifies the key that ends a conversion. On Android, `isComposing` is ignored:
 * it's true for every typed word, in all languages, and Enter is a normal Enter there.
 */
const isHandledByInputMethod = ({ keyCode, isComposing }: KeyboardEvent) =>
  keyCode === 229 || (isComposing && !/Android/.test(navigator.userAgent))
