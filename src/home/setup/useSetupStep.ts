import { useState } from 'react'
import { localStore } from '../../lib/storage.ts'
import { hasStoredOnboardingStep, readOnboardingStep, STEP, type StepId } from './progress.ts'
import { getSetupStepToResume, getSetupSteps } from './steps.tsx'

/**
 * The current step of the setup. It is the step that the user has opened, or else the one stored on
 * this device, or else the one from the service (`savedStepId`).
 */
export function useSetupStep(
  storageKey: string,
  savedStepId: number | null | undefined,
  hasTools: boolean,
) {
  const [storedStepId] = useState(() =>
    hasStoredOnboardingStep(storageKey) ? readOnboardingStep(storageKey) : null,
  )
  const [openedStepId, setOpenedStepId] = useState<StepId | null>(null)
  const currentStepId = openedStepId ?? storedStepId ?? savedStepId ?? STEP.welcome
  const step = getSetupStepToResume(currentStepId, hasTools)
  const steps = getSetupSteps(hasTools)
  return {
    step,
    steps,
    stepIndex: steps.indexOf(step),
    hasOpenedStep: openedStepId !== null,
    openStep(id: StepId) {
      localStore.write(storageKey, String(id))
      setOpenedStepId(id)
    },
    /** If the stored step isn't available, the setup resumes at a later one. Stores that one. */
    correctStoredStep() {
      if (storedStepId !== null && storedStepId !== step.id)
        localStore.write(storageKey, String(step.id))
    },
  }
}
