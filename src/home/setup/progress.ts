import { localStore } from '../../lib/storage.ts'

/** What the service keeps of the way through the setup, so that it goes on from any device. */
export type OnboardingProgressEvent =
  | { event: 'visit' | 'pause'; step: number }
  | { event: 'advance' | 'skip_tools'; step: number; next_step: number }
  | { event: 'finish'; step: number; visible: boolean }

/**
 * Sends events one by one, in their order. One that fails stays at the head; the next call, with or
 * without an event, tries again. It answers whether all of them have arrived.
 */
export function createProgress(
  post: (event: OnboardingProgressEvent) => Promise<unknown>,
  onStuck: (isStuck: boolean) => void,
) {
  const events: OnboardingProgressEvent[] = []
  let running: Promise<boolean> = Promise.resolve(true)
  let waiting: Promise<boolean> | null = null

  async function flush(): Promise<boolean> {
    waiting = null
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
    // One that hasn't begun takes this event along: nobody waits for each of them to fail.
    if (!waiting) {
      waiting = running.then(flush)
      running = waiting
    }
    return waiting
  }
}

/** Where the device keeps how far somebody got. */
export const stepKey = (userId: number | undefined) =>
  `quorvin_onboarding_v2_${userId ?? 'current'}`
const OLD_STEP_KEY = 'quorvin_onboarding_step'

const LAST_STEP = 8
const LAST_OLD_STEP = 4

export const hasStoredStep = (key: string) =>
  localStore.read(key) !== null || localStore.read(OLD_STEP_KEY) !== null

export function readOnboardingStep(key: string): number {
  const own = localStore.read(key)
  const text = own ?? localStore.read(OLD_STEP_KEY) ?? '0'
  const step = Number.parseInt(text, 10)
  return step >= 0 && step <= (own === null ? LAST_OLD_STEP : LAST_STEP) ? step : 0
}

export function forgetSetup(key: string): void {
  for (const each of [OLD_STEP_KEY, key, `${key}.tools`]) localStore.remove(each)
}
