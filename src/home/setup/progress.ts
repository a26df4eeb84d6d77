import { localStore } from '../../lib/storage.ts'

// The service and the browser's storage call the setup "onboarding."

/**
 * Ids of the setup's steps in the browser's storage and in the service. Never change them, even if
 * the order of the steps changes. `steps.tsx` defines the order.
 */
export const STEP = {
  welcome: 0,
  persona: 1,
  knowledge: 2,
  look: 3,
  dashboard: 4,
  goals: 5,
  tools: 6,
  models: 7,
  finish: 8,
} as const

export type StepId = (typeof STEP)[keyof typeof STEP]

/**
 * Progress event of the setup. The service stores the progress, so that the user can continue on
 * any device.
 */
export type OnboardingProgressEvent =
  | { event: 'visit' | 'pause'; step: number }
  | { event: 'advance' | 'skip_tools'; step: number; next_step: number }
  | { event: 'finish'; step: number; visible: boolean }

/**
 * Creates a function that sends events in order, one at a time. If an event fails, the next call
 * tries it again first. A call without an event only retries. Resolves to true once all events have
 * been sent.
 */
export function createOnboardingEventQueue(
  sendEvent: (event: OnboardingProgressEvent) => Promise<unknown>,
  onStuckChange: (isStuck: boolean) => void,
) {
  const queue: OnboardingProgressEvent[] = []
  /** Resolves when the latest attempt to send the queue has ended. */
  let latestAttempt: Promise<boolean> = Promise.resolve(true)
  /** Whether the latest attempt still waits for the previous one to end. */
  let isAttemptWaiting = false

  return function queueOnboardingEvent(event?: OnboardingProgressEvent): Promise<boolean> {
    if (event) queue.push(event)
    // A waiting attempt will include this event. With a separate attempt for each event, the user
    // would have to wait for all of them to fail.
    if (!isAttemptWaiting) {
      isAttemptWaiting = true
      latestAttempt = latestAttempt.then(sendQueue)
    }
    return latestAttempt
  }

  async function sendQueue(): Promise<boolean> {
    isAttemptWaiting = false
    while (queue[0]) {
      try {
        await sendEvent(queue[0])
      } catch {
        onStuckChange(true)
        return false
      }
      queue.shift()
    }
    onStuckChange(false)
    return true
  }
}

/** Returns the storage key for the step that the user has reached on this device. */
export const getOnboardingStepStorageKey = (userId: number | undefined) =>
  `quorvin_onboarding_v2_${userId ?? 'current'}`
const OLD_STEP_KEY = 'quorvin_onboarding_step'

/** The first version of the setup had the steps 0 to 4. */
const LAST_OLD_STEP = 4

export const hasStoredOnboardingStep = (key: string) =>
  localStore.read(key) !== null || localStore.read(OLD_STEP_KEY) !== null

export function readOnboardingStep(key: string): number {
  const storedStep = localStore.read(key)
  const step = Number.parseInt(storedStep ?? localStore.read(OLD_STEP_KEY) ?? '0', 10)
  const lastStep = storedStep === null ? LAST_OLD_STEP : STEP.finish
  const isValid = step >= 0 && step <= lastStep
  return isValid ? step : 0
}

export function clearStoredOnboardingProgress(key: string): void {
  for (const each of [OLD_STEP_KEY, key, `${key}.tools`]) localStore.remove(each)
}
