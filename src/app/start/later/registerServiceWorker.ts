import { isNativeShell } from '../../../lib/session.ts'
import type { Step } from '../steps.ts'

/** Served by the service, next to the app's page. */
const WORKER = '/v2/service-worker.js'

/** What a browser offers beyond the page. The phone app has its own ways for both. */
export const registerServiceWorker: Step = () => {
  if (isNativeShell()) return
  const { serviceWorker } = navigator as Partial<Navigator>
  serviceWorker?.register(WORKER).catch(() => {})
  // Reminders reach the user also while the page lies behind others.
  const { Notification: Notice } = globalThis as Partial<typeof globalThis>
  if (Notice?.permission === 'default') Notice.requestPermission().catch(() => {})
}
