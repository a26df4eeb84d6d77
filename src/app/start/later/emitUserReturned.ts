import { emitAppEvent, onAppEvent } from '../../../lib/events.ts'
import { isNativeApp } from '../../../lib/session.ts'
import type { Step, Stop } from '../steps.ts'

/**
 * Minimum time, in ms, that a user has to be away from the page. After a shorter absence, for
 * example to look something up in another window, no data is refreshed.
 */
const AWAY_MS = 10_000
/**
 * After this time without any input, the user counts as away even if the window has kept the focus.
 */
const IDLE_MS = 2 * 60_000
/**
 * Delay, in ms, between the user's return and the refresh of the data. When a computer wakes up,
 * the page gets several events at once, and the network connection needs a moment.
 */
const SETTLE_MS = 500
/**
 * Maximum time, in ms, for which pointer movements can delay the refresh. A pen that hovers over
 * the screen never stops moving.
 */
const MAX_WAIT_MS = 5000
const ACTIVITY_EVENTS = ['pointermove', 'pointerdown', 'keydown', 'wheel']

/**
 * Fires an event when the user returns to the page or the connection is restored, so that the data
 * is refreshed.
 */
export const emitUserReturned: Step = () => {
  let timer: ReturnType<typeof setTimeout> | undefined
  let returnedAt = 0
  /** Fires the event that makes open lists and records reload their data. */
  const emitUserReturnedEvent = () => {
    timer = undefined
    emitAppEvent('quorvin:user-returned')
  }
  const restartUserReturnedTimer = () => {
    clearTimeout(timer)
    timer = setTimeout(emitUserReturnedEvent, SETTLE_MS)
  }
  const scheduleUserReturnedEvent = () => {
    returnedAt = Date.now()
    restartUserReturnedTimer()
  }
  /**
   * Delays the refresh while the pointer is moving, so that a row doesn't move just before it is
   * clicked.
   */
  const postponeUserReturnedEvent = () => {
    if (timer !== undefined && Date.now() - returnedAt < MAX_WAIT_MS) restartUserReturnedTimer()
  }
  const controller = new AbortController()
  for (const type of ACTIVITY_EVENTS)
    window.addEventListener(type, postponeUserReturnedEvent, {
      signal: controller.signal,
      capture: true,
      passive: true,
    })
  return [
    // In the phone app, wait for the app's own event. It fires after the app has checked the
    // session and the connection.
    onAppEvent('quorvin:mobile-resumed', scheduleUserReturnedEvent),
    detectUserReturnAndActivity(
      isNativeApp() ? () => {} : scheduleUserReturnedEvent,
      scheduleUserReturnedEvent,
    ),
    () => {
      clearTimeout(timer)
      controller.abort()
    },
  ]
}

function detectUserReturnAndActivity(onReturn: () => void, onActivity: () => void): Stop {
  let leftAt: number | null = null
  let lastActivityAt = Date.now()
  const handleUserLeave = () => {
    leftAt ??= Date.now()
  }
  const handleUserReturn = () => {
    if (leftAt === null) return
    if (Date.now() - leftAt >= AWAY_MS) onReturn()
    leftAt = null
    lastActivityAt = Date.now()
  }
  /**
   * Counts the user as away if the page is hidden, or if it is visible while another window has the
   * focus.
   */
  const checkIfUserLeft = () => {
    if (document.hidden || !(isNativeApp() || document.hasFocus())) handleUserLeave()
  }
  /**
   * Returns whether an iframe of the page has the focus. This blurs the window, but the user is
   * still here.
   */
  const isIframeFocused = () => document.activeElement?.matches('iframe') === true
  const handleBlur = () => {
    // Ignore `blur` in the native app. On tablets, another app can be open next to it, and no event
    // fires when the user returns from that app.
    if (!isNativeApp() && !isIframeFocused()) handleUserLeave()
  }
  const handleVisibilityChange = () => {
    if (!document.hidden) handleUserReturn()
    checkIfUserLeft()
  }
  const handleOnline = () => {
    // If the page is hidden, refresh its data when the user returns. This value makes sure of that
    // even if they were only away for a short time.
    if (document.hidden) leftAt = -Infinity
    else onReturn()
  }
  const handleUserActivity = () => {
    // Ignore activity if the user has left the window. The `focus` event of the window then handles
    // their return.
    if (leftAt !== null || isIframeFocused()) return
    if (Date.now() - lastActivityAt >= IDLE_MS) onActivity()
    lastActivityAt = Date.now()
  }

  checkIfUserLeft()
  const controller = new AbortController()
  const { signal } = controller
  for (const type of ACTIVITY_EVENTS)
    window.addEventListener(type, handleUserActivity, { signal, capture: true, passive: true })
  window.addEventListener('blur', handleBlur, { signal })
  window.addEventListener('focus', handleUserReturn, { signal })
  window.addEventListener('online', handleOnline, { signal })
  document.addEventListener('visibilitychange', handleVisibilityChange, { signal })
  return () => controller.abort()
}
