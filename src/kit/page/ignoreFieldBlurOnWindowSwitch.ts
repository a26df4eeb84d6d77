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
  /**
   * Element that had the focus when the user switched to another window. Reset to null when the
   * user types again.
   */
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
  const forgetBlurredField = () => {
    blurredField = null
  }
  // The field's `focusout` event was ignored when the window lost the focus. If another element has
  // the focus when the user returns, the browser doesn't fire the event again, so dispatch it here.
  const handleWindowFocus = () => {
    clearTimeout(awayTimer)
    if (blurredField !== document.activeElement) blurredField?.dispatchEvent(createFocusOutEvent())
  }
  // Called when the user closes the page or has been in another window for too long. Fires the
  // ignored event, so that the form saves the field's input, or the browser warns about unsaved
  // changes.
  const dispatchDelayedFieldBlur = () => {
    if (blurredField !== document.activeElement) return
    hasLeftField = true
    // Some fields only report their input to the form on blur. Update React synchronously, so that
    // the form knows about unsaved input before the browser decides whether to ask for
    // confirmation.
    flushSync(() => blurredField?.dispatchEvent(createFocusOutEvent()))
    hasLeftField = false
  }
  window.addEventListener('blur', handleBlur, captureOptions)
  window.addEventListener('focusout', handleBlur, captureOptions)
  window.addEventListener('focus', handleWindowFocus, captureOptions)
  window.addEventListener('input', forgetBlurredField, captureOptions)
  window.addEventListener('beforeunload', dispatchDelayedFieldBlur, captureOptions)
  return () => {
    clearTimeout(awayTimer)
    controller.abort()
  }
}

const createFocusOutEvent = () => new FocusEvent('focusout', { bubbles: true })
