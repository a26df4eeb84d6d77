import { flushSync } from 'react-dom'

/** After this time in another window, the user has left the field. */
const AWAY_MS = 300_000

/**
 * Browsers fire `blur` when the window loses focus, although the field is still the active element.
 * The user may only be looking something up, so half a number, name or list must not be processed
 * yet.
 */
export function ignoreOtherWindows(): () => void {
  const controller = new AbortController()
  const early = { capture: true, signal: controller.signal }
  /** The active element when another window got the focus, until the user types again. */
  let kept: Element | null = null
  let isLeft = false
  let away: ReturnType<typeof setTimeout> | undefined

  const check = (event: FocusEvent) => {
    if (isLeft) return
    if (event.target !== document.activeElement) {
      if (event.target === kept) kept = null
      return
    }
    event.stopImmediatePropagation()
    kept = document.activeElement
    clearTimeout(away)
    away = setTimeout(leave, AWAY_MS)
  }
  const goOn = () => {
    kept = null
  }
  // If another element was focused while the window was in the background, the browser doesn't fire
  // `blur` again.
  const comeBack = () => {
    clearTimeout(away)
    if (kept !== document.activeElement) kept?.dispatchEvent(leaving())
  }
  // The user closes the page or has been away for too long. The field now counts as left, so that
  // its input is saved, or the page asks about it.
  const leave = () => {
    if (kept !== document.activeElement) return
    isLeft = true
    // The form has to know about the input before the browser asks whether to leave the page.
    flushSync(() => kept?.dispatchEvent(leaving()))
    isLeft = false
  }
  window.addEventListener('blur', check, early)
  window.addEventListener('focusout', check, early)
  window.addEventListener('focus', comeBack, early)
  window.addEventListener('input', goOn, early)
  window.addEventListener('beforeunload', leave, early)
  return () => {
    clearTimeout(away)
    controller.abort()
  }
}

const leaving = () => new FocusEvent('focusout', { bubbles: true })
