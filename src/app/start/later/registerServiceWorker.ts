import { isNativeShell } from '../../../lib/session.ts'
import type { Step } from '../steps.ts'

/** Served by the service, next to the app's page. */
const WORKER = '/v2/service-worker.js'

/** Nobody has answered a question so soon: none was shown. */
const UNSEEN_MS = 1000

/** What a browser offers beyond the page. The phone app has its own ways for both. */
export const registerServiceWorker: Step = () => {
  if (isNativeShell()) return
  const { serviceWorker } = navigator as Partial<Navigator>
  serviceWorker?.register(WORKER).catch(() => {})
  // Reminders reach the user also while the page lies behind others.
  const { Notification: Notice } = globalThis as Partial<typeof globalThis>
  if (Notice?.permission === 'default') askFor(Notice).catch(() => {})
}

async function askFor(Notice: typeof Notification) {
  const askedAt = performance.now()
  await Notice.requestPermission()
  // Safari says "denied" here, though nothing is decided.
  if (Notice.permission !== 'default' || performance.now() - askedAt > UNSEEN_MS) return
  // Some browsers show the question only after a press.
  const askAgain = ({ isTrusted }: Event) => {
    if (!isTrusted) return
    window.removeEventListener('click', askAgain)
    Notice.requestPermission().catch(() => {})
  }
  window.addEventListener('click', askAgain)
}
