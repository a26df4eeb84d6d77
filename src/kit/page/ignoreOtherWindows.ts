import { flushSync } from 'react-dom'

/** Who has gone on elsewhere for so long has left it after all. */
const AWAY_MS = 300_000

/**
 * Whoever looks something up in another window hasn't left the field: half a number, name or list is no
 * whole one. Browsers say that it has lost the focus, though it stays the page's active element.
 */
export function ignoreOtherWindows(): () => void {
  const controller = new AbortController()
  const early = { capture: true, signal: controller.signal }
  /** Another window, or the address bar, has had the focus since something was typed here. */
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
  // What takes the focus while another window has it leaves the field without a further word.
  const comeBack = () => {
    clearTimeout(away)
    if (kept !== document.activeElement) kept?.dispatchEvent(leaving())
  }
  // Nobody comes back, or not for long: what counts once its field is left is saved, or keeps the page.
  const leave = () => {
    if (kept !== document.activeElement) return
    isLeft = true
    // What it says to the form counts for the question that comes next.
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
