import { useState } from 'react'
import { useVideo } from '../useVideo.ts'

type StepName = 'idea' | 'sound' | 'size' | 'review'

/**
 * Remembers which step of a simple video is expanded, and scrolls to a step that was opened by a
 * button outside of it.
 *
 * Some of these buttons are on other tabs, where this form isn't mounted. They increase a counter in
 * the store, and this hook opens the step when it notices the increase.
 */
export function useOpenStep() {
  const [openStep, setOpenStep] = useState<StepName | null>(null)
  /** A step scrolls into view each time its number increases. */
  const [scrollCounters, setScrollCounters] = useState({ sound: 0, size: 0, review: 0 })

  function openAndScrollToStep(name: keyof typeof scrollCounters) {
    setOpenStep(name)
    setScrollCounters((counters) => ({ ...counters, [name]: counters[name] + 1 }))
  }

  // The button "Review audio"
  const soundOpenRequests = useVideo((state) => state.soundOpenSignal)
  useOnIncrease(soundOpenRequests, () => openAndScrollToStep('sound'))

  // The button that adds references to a scene. The references are a section within the idea, which
  // scrolls into view itself.
  const referenceOpenRequests = useVideo((state) => state.referencesOpenSignal)
  useOnIncrease(referenceOpenRequests, () => setOpenStep('idea'))

  return {
    getStepToggleProps: (name: StepName) => ({
      isOpen: openStep === name,
      onToggle: () => setOpenStep(openStep === name ? null : name),
    }),
    openAndScrollToStep,
    scrollCounters,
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
