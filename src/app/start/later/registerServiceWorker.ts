import { isTextField } from '../../../kit/ui/index.ts'
import { isNativeShell } from '../../../lib/session.ts'
import type { Step } from '../steps.ts'

/** The service worker is served next to the app's page. */
const WORKER = '/v2/service-worker.js'

/** If the permission request ends sooner than this, the browser didn't show it to the user. */
const PROMPT_NOT_SHOWN_MS = 1000

/**
 * How long to wait after a text field loses the focus, because it may only be for a moment: after a
 * click on "Send", the message field is focused again.
 */
const FOCUS_SETTLE_MS = 1000

/**
 * Registers the service worker and asks for permission to show notifications. The phone app handles
 * notifications itself.
 */
export const registerServiceWorker: Step = () => {
  if (isNativeShell()) return
  const { serviceWorker } = navigator as Partial<Navigator>
  serviceWorker?.register(WORKER).catch(() => {})
  // Notifications show reminders even while the page is in the background.
  const { Notification: Notice } = globalThis as Partial<typeof globalThis>
  if (Notice?.permission === 'default')
    runWhenNotTyping(() => void requestPermission(Notice).catch(() => {}))
}

/**
 * Waits until no text field has the focus. The permission prompt takes the focus, and text typed at
 * that moment would be lost.
 */
function runWhenNotTyping(callback: () => void) {
  if (!isTextField(document.activeElement)) return callback()
  const checkAgain = () => setTimeout(runWhenNotTyping, FOCUS_SETTLE_MS, callback)
  document.addEventListener('focusout', checkAgain, { once: true })
}

async function requestPermission(Notice: typeof Notification) {
  const askedAt = performance.now()
  await Notice.requestPermission()
  // Don't use the returned value: Safari returns "denied" here even if nothing was decided.
  if (Notice.permission !== 'default' || performance.now() - askedAt > PROMPT_NOT_SHOWN_MS) return
  // Some browsers only show the prompt after a click.
  const askAgain = ({ isTrusted, target }: Event) => {
    if (!isTrusted || focusesTextField(target)) return
    window.removeEventListener('click', askAgain)
    Notice.requestPermission().catch(() => {})
  }
  window.addEventListener('click', askAgain)
}

/** Returns whether the click focuses a text field. A label only does that after its click event. */
const focusesTextField = (clickTarget: EventTarget | null) =>
  isTextField(document.activeElement) ||
  (clickTarget instanceof Element && clickTarget.closest('label') !== null)
