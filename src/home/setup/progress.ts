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

/** Returns the storage key for the step that the user has reached on this device. */
export const getOnboardingStepStorageKey = (userId: number | undefined) =>
  `quorvin_onboarding_v2_${userId ?? 'current'}`

/** Returns the storage key for the goals and tools that the user has selected on this device. */
export const getToolPlanStorageKey = (stepStorageKey: string) => `${stepStorageKey}.tools`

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
  for (const each of [OLD_STEP_KEY, key, getToolPlanStorageKey(key)]) localStore.remove(each)
}
