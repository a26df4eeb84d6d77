import { createClient } from '../lib/http.ts'
import { isFields, parseFields } from '../lib/read.ts'
import { changeSession, session, type Bootstrap } from '../lib/session.ts'
import { localStore } from '../lib/storage.ts'

const request = createClient({
  fallback: 'The tour could not be closed.',
  accept: (body) => body['tour_dismissed'] === true,
})

/**
 * Users who have dismissed the tour since the page was loaded, and dismissals that are being sent.
 */
const seenTourKeys = new Set<string>()
const tourDismissalsInFlight = new Map<string, Promise<void>>()

/** Storage key for the dismissal, so that it is remembered even if the service can't be reached. */
export function tourSeenKey({ user, accountId }: Bootstrap): string | null {
  return user?.id ? `quorvin_tour_seen:${accountId || user.account_id || 0}:${user.id}` : null
}

export function readGettingStartedProgress({ user }: Bootstrap): Record<string, unknown> {
  const progress = user?.getting_started_progress
  const fields = typeof progress === 'string' ? parseFields(progress) : progress
  return isFields(fields) ? fields : {}
}

const isConfirmed = (facts: Bootstrap) =>
  Boolean(readGettingStartedProgress(facts)['_tour_dismissed_at'])

/**
 * Returns whether the tour was dismissed. It only opens automatically once per user and account.
 */
export function hasSeenTour(facts = session()): boolean {
  const key = tourSeenKey(facts)
  return key !== null && (isConfirmed(facts) || seenTourKeys.has(key) || !!localStore.read(key))
}

/**
 * Takes effect immediately on this device. If the service doesn't confirm it, it is sent again
 * later.
 */
export function markTourDismissed(facts = session()): Promise<void> {
  const key = tourSeenKey(facts)
  if (!key) return Promise.resolve()
  seenTourKeys.add(key)
  if (isConfirmed(facts)) return Promise.resolve()
  const running = tourDismissalsInFlight.get(key)
  if (running) return running
  localStore.write(key, 'pending')
  const dismissal = Promise.resolve()
    .then(() => tellService(key))
    .catch(() => {})
    .finally(() => tourDismissalsInFlight.delete(key))
  tourDismissalsInFlight.set(key, dismissal)
  return dismissal
}

async function tellService(key: string): Promise<void> {
  const json = { surface: 'tour' }
  await request('/api/getting-started/dismiss', { method: 'POST', json, keepalive: true })
  const facts = session()
  // Another user may have signed in since.
  if (facts.user && tourSeenKey(facts) === key) {
    const progress = { ...readGettingStartedProgress(facts), _tour_dismissed_at: true }
    changeSession({ user: { ...facts.user, getting_started_progress: progress } })
  }
  localStore.write(key, 'saved')
}

/** Sends unconfirmed dismissals again, now and whenever the device is back online. */
export function watchTourDismissal(): () => void {
  const check = () => {
    const facts = session()
    if (hasSeenTour(facts) && !isConfirmed(facts)) void markTourDismissed(facts)
  }
  check()
  window.addEventListener('online', check)
  return () => window.removeEventListener('online', check)
}
