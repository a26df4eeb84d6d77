import { createClient } from '../lib/http.ts'
import { isFields, parseFields } from '../lib/read.ts'
import { changeSession, session, type Bootstrap } from '../lib/session.ts'
import { localStore } from '../lib/storage.ts'

const request = createClient({
  fallback: 'The tour could not be closed.',
  accept: (body) => body['tour_dismissed'] === true,
})

/** Whose tour was put away while this page has been open, and whose dismissal is on its way. */
const seenTourKeys = new Set<string>()
const tourDismissalsInFlight = new Map<string, Promise<void>>()

/** Where the device remembers it, also when the service can't be reached. */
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

/** The tour opens by itself only once for each user of an account. */
export function hasSeenTour(facts = session()): boolean {
  const key = tourSeenKey(facts)
  return key !== null && (isConfirmed(facts) || seenTourKeys.has(key) || !!localStore.read(key))
}

/** Holds at once on this device; what the service doesn't confirm is sent again later. */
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
  // Somebody else may have signed in meanwhile.
  if (facts.user && tourSeenKey(facts) === key) {
    const progress = { ...readGettingStartedProgress(facts), _tour_dismissed_at: true }
    changeSession({ user: { ...facts.user, getting_started_progress: progress } })
  }
  localStore.write(key, 'saved')
}

/** Sends a dismissal that was cut off again, now and whenever the device is back online. */
export function watchTourDismissal(): () => void {
  const check = () => {
    const facts = session()
    if (hasSeenTour(facts) && !isConfirmed(facts)) void markTourDismissed(facts)
  }
  check()
  window.addEventListener('online', check)
  return () => window.removeEventListener('online', check)
}
