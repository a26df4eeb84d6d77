import { flushSync } from 'react-dom'
import { logIgnoredEvent } from './logIgnoredEvent.ts'

/**
 * If the user stays in another window for this long, the field is treated as if it had lost the
 * focus.
 */
const AWAY_MS = 300_000

/**
 * Ignores the `blur` events that browsers fire when the window loses focus. The user may only be
 * looking something up, so a half-typed number, name or list must not be processed yet.
 */
export function ignoreFieldBlurOnWindowSwitch(): () => void {
  const controller = new AbortController()
  const captureOptions = { capture: true, signal: controller.signal }
  /** The active element when another window got the focus, until the user types again. */
  let blurredField: Element | null = null
  let hasLeftField = false
  let awayTimer: ReturnType<typeof setTimeout> | undefined

  const handleBlur = (event: FocusEvent) => {
    if (hasLeftField) return
    if (event.target !== document.activeElement) {
      if (event.target === blurredField) blurredField = null
      return
    }
    event.stopImmediatePropagation()
    // Browsers fire both `blur` and `focusout`, so only log one of them.
    if (event.type === 'blur')
      logIgnoredEvent(
        event,
        ignoreFieldBlurOnWindowSwitch,
        'the window has lost the focus, but not this element',
      )
    blurredField = document.activeElement
    clearTimeout(awayTimer)
    awayTimer = setTimeout(dispatchDelayedFieldBlur, AWAY_MS)
  }
  const handleInput = () => {
    blurredField = null
  }
  // If another element was focused while the window was in the background, the browser doesn't fire
  // an event for the old one again, so fire it here.
  const handleWindowFocus = () => {
    clearTimeout(awayTimer)
    if (blurredField !== document.activeElement) blurredField?.dispatchEvent(createFocusOutEvent())
  }
  // The user closes the page or has been away for too long. The field now counts as left, so that
  // its input is saved, or the page asks about it.
  const dispatchDelayedFieldBlur = () => {
    if (blurredField !== document.activeElement) return
    hasLeftField = true
    // The form has to know about the input before the browser asks whether to leave the page.
    flushSync(() => blurredField?.dispatchEvent(createFocusOutEvent()))
    hasLeftField = false
  }
  window.addEventListener('blur', handleBlur, captureOptions)
  window.addEventListener('focusout', handleBlur, captureOptions)
  window.addEventListener('focus', handleWindowFocus, captureOptions)
  window.addEventListener('input', handleInput, captureOptions)
  window.addEventListener('beforeunload', dispatchDelayedFieldBlur, captureOptions)
  return () => {
    clearTimeout(awayTimer)
    controller.abort()
  }
}

const createFocusOutEvent = () => new FocusEvent('focusout', { bubbles: true })
