import { createHttpClient } from '../lib/http.ts'
import { isObjectWithFields, parseJsonObjectOrNull } from '../lib/read.ts'
import { changeSession, getSession, type SessionData } from '../lib/session.ts'
import { localStore } from '../lib/storage.ts'

const request = createHttpClient({
  fallbackMessage: 'The tour could not be closed.',
  isSuccess: (body) => body['tour_dismissed'] === true,
})

/** Keys of the users who have dismissed the tour since the page was loaded. */
const seenTourKeys = new Set<string>()
/** Pending requests that save a dismissal, by the user's key. */
const tourDismissalsInFlight = new Map<string, Promise<void>>()

/**
 * Returns whether the user has seen the tour, which is the setup wizard. It counts as seen once the
 * user has dismissed it, and then no longer opens automatically.
 */
export function hasSeenTour(session = getSession()): boolean {
  const key = tourSeenKey(session)
  if (!key) return false
  // Until the service has saved the dismissal, only this device knows about it.
  return isTourDismissalSaved(session) || seenTourKeys.has(key) || !!localStore.read(key)
}

/**
 * Dismisses the tour. This takes effect on this device immediately, and the request is repeated
 * later if it fails.
 */
export function markTourDismissed(session = getSession()): Promise<void> {
  const key = tourSeenKey(session)
  if (!key) return Promise.resolve()
  seenTourKeys.add(key)
  if (isTourDismissalSaved(session)) return Promise.resolve()
  const pendingDismissal = tourDismissalsInFlight.get(key)
  if (pendingDismissal) return pendingDismissal
  // `hasSeenTour` accepts any value, so the tour also counts as dismissed while this is pending.
  localStore.write(key, 'pending')
  const dismissal = Promise.resolve()
    .then(() => saveTourDismissalToService(key))
    .catch(() => {})
    .finally(() => tourDismissalsInFlight.delete(key))
  tourDismissalsInFlight.set(key, dismissal)
  return dismissal
}

async function saveTourDismissalToService(storageKey: string): Promise<void> {
  const json = { surface: 'tour' }
  await request('/api/getting-started/dismiss', { method: 'POST', json, keepalive: true })
  const session = getSession()
  // Only update the session if it still belongs to the same user, because another one may have
  // signed in during the request.
  if (session.user && tourSeenKey(session) === storageKey) {
    const progress = { ...readGettingStartedProgress(session), _tour_dismissed_at: true }
    changeSession({ user: { ...session.user, getting_started_progress: progress } })
  }
  localStore.write(storageKey, 'saved')
}

/**
 * Repeats a failed request to dismiss the tour, now and whenever the device is back online. Returns
 * a function that stops this.
 */
export function watchTourDismissal(): () => void {
  const resendUnsavedTourDismissal = () => {
    const session = getSession()
    if (hasSeenTour(session) && !isTourDismissalSaved(session)) void markTourDismissed(session)
  }
  resendUnsavedTourDismissal()
  window.addEventListener('online', resendUnsavedTourDismissal)
  return () => window.removeEventListener('online', resendUnsavedTourDismissal)
}

/** Returns the key under which the user's dismissal of the tour is stored on the device. */
export function tourSeenKey({ user, accountId }: SessionData): string | null {
  return user?.id ? `quorvin_tour_seen:${accountId || user.account_id || 0}:${user.id}` : null
}

/** Returns whether the service has saved that the user has dismissed the tour. */
const isTourDismissalSaved = (session: SessionData) =>
  Boolean(readGettingStartedProgress(session)['_tour_dismissed_at'])

export function readGettingStartedProgress({ user }: SessionData): Record<string, unknown> {
  const progress = user?.getting_started_progress
  const fields = typeof progress === 'string' ? parseJsonObjectOrNull(progress) : progress
  return isObjectWithFields(fields) ? fields : {}
}
