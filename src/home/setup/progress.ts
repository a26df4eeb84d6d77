import { localStore } from '../../lib/storage.ts'

/** Progress of the setup. The service stores it, so that the user can continue on any device. */
export type OnboardingProgressEvent =
  | { event: 'visit' | 'pause'; step: number }
  | { event: 'advance' | 'skip_tools'; step: number; next_step: number }
  | { event: 'finish'; step: number; visible: boolean }

/**
 * Sends events one by one, in order. A failed event stays first in the queue, and the next call,
 * with or without an event, tries again. Resolves to whether all events have been sent.
 */
export function createProgress(
  post: (event: OnboardingProgressEvent) => Promise<unknown>,
  onStuck: (isStuck: boolean) => void,
) {
  const events: OnboardingProgressEvent[] = []
  let lastFlush: Promise<boolean> = Promise.resolve(true)
  let nextFlush: Promise<boolean> | null = null

  async function flush(): Promise<boolean> {
    nextFlush = null
    for (let event = events[0]; event; event = events[0]) {
      try {
        await post(event)
      } catch {
        onStuck(true)
        return false
      }
      events.shift()
    }
    onStuck(false)
    return true
  }

  return function queueOnboardingEvent(event?: OnboardingProgressEvent): Promise<boolean> {
    if (event) events.push(event)
    // A call that hasn't started yet sends this event, too. Otherwise the user would wait for one
    // failed attempt per event.
    if (!nextFlush) {
      nextFlush = lastFlush.then(flush)
      lastFlush = nextFlush
    }
    return nextFlush
  }
}

/** Storage key for how far the user has come on this device. */
export const stepKey = (userId: number | undefined) =>
  `quorvin_onboarding_v2_${userId ?? 'current'}`
const OLD_STEP_KEY = 'quorvin_onboarding_step'

const LAST_STEP = 8
const LAST_OLD_STEP = 4

export const hasStoredStep = (key: string) =>
  localStore.read(key) !== null || localStore.read(OLD_STEP_KEY) !== null

export function readOnboardingStep(key: string): number {
  const storedStep = localStore.read(key)
  const text = storedStep ?? localStore.read(OLD_STEP_KEY) ?? '0'
  const step = Number.parseInt(text, 10)
  return step >= 0 && step <= (storedStep === null ? LAST_OLD_STEP : LAST_STEP) ? step : 0
}

export function forgetSetup(key: string): void {
  for (const each of [OLD_STEP_KEY, key, `${key}.tools`]) localStore.remove(each)
}
