import { isNativeShell } from '../../lib/session.ts'
import type { Step } from './steps.ts'

/** Served by the service, next to the app's page. */
const WORKER = '/v2/service-worker.js'

/** What a browser offers beyond the page. The phone app has its own ways for both. */
export const joinBrowser: Step = () => {
  const { serviceWorker } = navigator as Partial<Navigator>
  if (!isNativeShell()) serviceWorker?.register(WORKER).catch(() => {})
  const { Notification: Notice } = globalThis as Partial<typeof globalThis>
  if (Notice?.permission === 'default') void Notice.requestPermission()
  return () => {}
}
