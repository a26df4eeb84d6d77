import { useState } from 'react'
import { useVideo } from '../useVideo.ts'

type StepName = 'idea' | 'sound' | 'size' | 'review'

/**
 * Remembers which step of a simple video is expanded. Other parts of the video studio can also
 * expand one: "Review audio" the sound, and adding references to a scene the idea.
 */
export function useOpenStep() {
  const [openStep, setOpenStep] = useState<StepName | null>(null)
  const soundOpenRequests = useVideo((state) => state.soundOpenRequests)
  const referenceOpenRequests = useVideo((state) => state.referenceOpenRequests)
  useOnIncrease(soundOpenRequests, () => setOpenStep('sound'))
  useOnIncrease(referenceOpenRequests, () => setOpenStep('idea'))

  /** How often the user has clicked "Continue" to get to each step. */
  const [continueCounts, setContinueCounts] = useState({ sound: 0, size: 0, review: 0 })
  // A step scrolls into view each time its number increases. "Review audio" also has to scroll to
  // the sound. The idea has no number, because the references section within it scrolls into view
  // instead.
  const scrollRequests = {
    ...continueCounts,
    sound: continueCounts.sound + soundOpenRequests,
  }
  return {
    getStepToggleProps: (name: StepName) => ({
      isOpen: openStep === name,
      onToggle: () => setOpenStep(openStep === name ? null : name),
    }),
    continueToStep(name: keyof typeof continueCounts) {
      setOpenStep(name)
      setContinueCounts({ ...continueCounts, [name]: continueCounts[name] + 1 })
    },
    scrollRequests,
  }
}

/**
 * Calls `onIncrease` when the counter has increased, and ignores when it is reset to 0. This happens
 * during the render: React then renders again with the new state before it displays anything.
 */
function useOnIncrease(count: number, onIncrease: () => void) {
  // Start at 0, so that requests from before this form was mounted also count. For example, "Review
  // audio" on another tab first switches to this one.
  const [previousCount, setPreviousCount] = useState(0)
  if (count === previousCount) return
  setPreviousCount(count)
  if (count > previousCount) onIncrease()
}
