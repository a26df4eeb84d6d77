import { useState } from 'react'
import {
  createOnboardingEventQueue,
  type OnboardingProgressEvent,
} from './createOnboardingEventQueue.ts'
import type { StepId } from './progress.ts'
import { sendOnboardingProgress } from './save.ts'

export type OnboardingProgress = ReturnType<typeof useOnboardingProgress>

/**
 * Sends the user's progress in the setup to the service, so that the setup can continue on another
 * device.
 */
export function useOnboardingProgress() {
  const [hasError, setHasError] = useState(false)
  const [queueEventOrRetry] = useState(() =>
    createOnboardingEventQueue(sendOnboardingProgress, setHasError),
  )
  const [hasTriedToPause, setHasTriedToPause] = useState(false)
  return {
    /** Whether an event couldn't be sent. The next event tries it again. */
    hasError,
    /** Resolves to true once all events have been sent. */
    queueEvent: (event: OnboardingProgressEvent) => queueEventOrRetry(event),
    retry: () => queueEventOrRetry(),
    /** Call this when the user leaves the setup to finish it later. */
    pause(step: StepId): Promise<boolean> {
      setHasTriedToPause(true)
      return queueEventOrRetry({ event: 'pause', step })
    },
    /**
     * Whether `pause` has failed. `hasError` alone doesn't mean that, because the failed event can be
     * from an earlier step.
     */
    hasFailedToPause: hasError && hasTriedToPause,
  }
}
