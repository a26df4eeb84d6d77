import type { Step } from './steps.ts'

/** Reminders reach the user also while the page lies behind others. */
export const askForNotifications: Step = () => {
  if (globalThis.Notification?.permission === 'default')
    Notification.requestPermission().catch(() => {})
  return () => {}
}
