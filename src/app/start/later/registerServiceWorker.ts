import { isText } from '../../../kit/ui/index.ts'
import { isNativeShell } from '../../../lib/session.ts'
import type { Step } from '../steps.ts'

/** Served by the service, next to the app's page. */
const WORKER = '/v2/service-worker.js'

/** Nobody has answered a question so soon: none was shown. */
const UNSEEN_MS = 1000

/** Whoever presses "Send" is back in the field by then. */
const LEFT_MS = 1000

/** What a browser offers beyond the page. The phone app has its own ways for both. */
export const registerServiceWorker: Step = () => {
  if (isNativeShell()) return
  const { serviceWorker } = navigator as Partial<Navigator>
  serviceWorker?.register(WORKER).catch(() => {})
  // Reminders reach the user also while the page lies behind others.
  const { Notification: Notice } = globalThis as Partial<typeof globalThis>
  if (Notice?.permission === 'default') whenNobodyTypes(() => void askFor(Notice).catch(() => {}))
}

/** The question takes the focus, and what is typed then is lost. */
function whenNobodyTypes(ask: () => void) {
  if (!isText(document.activeElement)) return ask()
  const lookAgain = () => setTimeout(whenNobodyTypes, LEFT_MS, ask)
  document.addEventListener('focusout', lookAgain, { once: true })
}

async function askFor(Notice: typeof Notification) {
  const askedAt = performance.now()
  await Notice.requestPermission()
  // Safari says "denied" here, though nothing is decided.
  if (Notice.permission !== 'default' || performance.now() - askedAt > UNSEEN_MS) return
  // Some browsers show the question only after a press.
  const askAgain = ({ isTrusted, target }: Event) => {
    if (!isTrusted || leadsToField(target)) return
    window.removeEventListener('click', askAgain)
    Notice.requestPermission().catch(() => {})
  }
  window.addEventListener('click', askAgain)
}

/** A label gives its field the focus only after the press. */
const leadsToField = (pressed: EventTarget | null) =>
  isText(document.activeElement) ||
  (pressed instanceof Element && pressed.closest('label') !== null)
