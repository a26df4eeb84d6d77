import { isTextField } from '../../../kit/ui/index.ts'
import { isNativeApp } from '../../../lib/session.ts'
import type { Step } from '../steps.ts'

/** URL path of the service worker. It is in the same directory as the app's page. */
const WORKER = '/v2/service-worker.js'

/**
 * If the permission request ends within this time, in ms, the browser has rejected it without
 * asking the user.
 */
const PROMPT_NOT_SHOWN_MS = 1000

/**
 * How long to wait, in ms, before checking whether the user has really stopped typing. A text field
 * can lose the focus for only a moment: after a click on "Send", the message field is focused
 * again.
 */
const FOCUS_SETTLE_MS = 1000

/**
 * Registers the service worker and asks for permission to show notifications. The phone app handles
 * notifications itself.
 */
export const registerServiceWorker: Step = () => {
  if (isNativeApp()) return
  const { serviceWorker } = navigator as Partial<Navigator>
  serviceWorker?.register(WORKER).catch(() => {})
  // Ask for permission to show notifications, so that users see reminders while the page is in the
  // background.
  const { Notification: Notice } = globalThis as Partial<typeof globalThis>
  if (Notice?.permission === 'default')
    runWhenNotTyping(() => void requestNotificationPermission(Notice).catch(() => {}))
}

/**
 * Waits until no text field has the focus. The permission prompt takes the focus, and text typed at
 * that moment would be lost.
 */
function runWhenNotTyping(callback: () => void) {
  if (!isTextField(document.activeElement)) return callback()
  const recheckTypingAfterFocusChange = () =>
    setTimeout(runWhenNotTyping, FOCUS_SETTLE_MS, callback)
  document.addEventListener('focusout', recheckTypingAfterFocusChange, { once: true })
}

async function requestNotificationPermission(Notice: typeof Notification) {
  const askedAt = performance.now()
  await Notice.requestPermission()
  // Check the permission itself and not the result of the request, because Safari returns "denied"
  // even if the user hasn't decided anything.
  if (Notice.permission !== 'default' || performance.now() - askedAt > PROMPT_NOT_SHOWN_MS) return
  // Ask again on the next click, because some browsers only show the permission prompt after one.
  const requestNotificationPermissionOnClick = ({ isTrusted, target }: Event) => {
    if (!isTrusted || isTextFieldClick(target)) return
    window.removeEventListener('click', requestNotificationPermissionOnClick)
    Notice.requestPermission().catch(() => {})
  }
  window.addEventListener('click', requestNotificationPermissionOnClick)
}

/**
 * Returns whether the click focuses a text field, directly or by its label. A label moves the focus
 * only after its click event.
 */
const isTextFieldClick = (clickTarget: EventTarget | null) =>
  isTextField(document.activeElement) ||
  (clickTarget instanceof Element && clickTarget.closest('label') !== null)
