import { announce, listen } from '../../../lib/events.ts'
import type { Step } from '../steps.ts'

/** Whoever looks something up in another window finds the page as it was. */
const AWAY_MS = 10_000
/** A phone that wakes says so in several ways, and its line needs a moment. */
const SETTLE_MS = 500

/** Lets the page look again when the user comes back to it, or the connection does. */
export const tellReturns: Step = () => {
  let leftAt: number | null = null
  let timer: ReturnType<typeof setTimeout> | undefined

  /** All who look again hear of it from here. */
  const tell = () => {
    if (document.hidden) leftAt = -Infinity
    else announce('quorvin:user-returned')
  }
  const tellSoon = () => {
    clearTimeout(timer)
    timer = setTimeout(tell, SETTLE_MS)
  }
  const leave = () => {
    leftAt ??= Date.now()
  }
  const comeBack = () => {
    if (leftAt !== null && Date.now() - leftAt >= AWAY_MS) tellSoon()
    leftAt = null
  }

  const controller = new AbortController()
  const { signal } = controller
  const onBlur = () => {
    // Who works in a frame of the page is still here.
    if (!document.activeElement?.matches('iframe')) leave()
  }
  const onVisibility = () => {
    if (!document.hidden) comeBack()
    // A window that comes into view may still lie beside the one in use.
    if (document.hidden || !document.hasFocus()) leave()
  }
  window.addEventListener('blur', onBlur, { signal })
  window.addEventListener('focus', comeBack, { signal })
  window.addEventListener('online', tellSoon, { signal })
  document.addEventListener('visibilitychange', onVisibility, { signal })
  return [
    listen('quorvin:mobile-resumed', tellSoon),
    () => {
      controller.abort()
      clearTimeout(timer)
    },
  ]
}
