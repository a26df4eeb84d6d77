import { useState } from 'react'
import { localStore } from '../../lib/storage.ts'
import { hasStoredOnboardingStep, readOnboardingStep, STEP, type StepId } from './progress.ts'
import { getSetupStepToResume, getSetupSteps } from './steps.tsx'

/**
 * The current step of the setup: the one that the user has opened, or else the one that this device
 * has stored, or else the one that the service has stored (`serviceStepId`).
 */
export function useSetupStep(
  storageKey: string,
  serviceStepId: number | null | undefined,
  hasTools: boolean,
) {
  const [deviceStepId] = useState(() =>
    hasStoredOnboardingStep(storageKey) ? readOnboardingStep(storageKey) : null,
  )
  const [openedStepId, setOpenedStepId] = useState<StepId | null>(null)
  const requestedStepId = openedStepId ?? deviceStepId ?? serviceStepId ?? STEP.welcome
  const step = getSetupStepToResume(requestedStepId, hasTools)
  const steps = getSetupSteps(hasTools)
  return {
    step,
    steps,
    stepIndex: steps.indexOf(step),
    hasChangedStep: openedStepId !== null,
    openStep(id: StepId) {
      localStore.write(storageKey, String(id))
      setOpenedStepId(id)
    },
    /**
     * Call this after the setup's data has loaded. If the step on this device is no longer offered,
     * the setup resumes at a later one. Stores that one instead.
     */
    storeResumedStep() {
      if (deviceStepId !== null && deviceStepId !== step.id)
        localStore.write(storageKey, String(step.id))
    },
  }
}
