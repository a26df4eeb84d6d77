import { useState } from 'react'
import { useVideo } from '../useVideo.ts'

type StepName = 'idea' | 'sound' | 'size' | 'review'

/**
 * Remembers which step of a simple video is expanded, and scrolls to a step that was opened by a
 * button outside of it.
 */
export function useOpenStep() {
  const [openStep, setOpenStep] = useState<StepName | null>(null)
  /** A step scrolls into view each time its number increases. */
  const [scrollSignals, setScrollSignals] = useState({ sound: 0, size: 0, review: 0 })

  function openAndScrollToStep(name: keyof typeof scrollSignals) {
    setOpenStep(name)
    setScrollSignals((signals) => ({ ...signals, [name]: signals[name] + 1 }))
  }

  // These numbers increase when the user clicks "Review audio" or "Add image or sample to Brief."
  // Both can be clicked on other tabs, where this form isn't mounted.
  const soundOpenSignal = useVideo((state) => state.soundOpenSignal)
  const referencesOpenSignal = useVideo((state) => state.referencesOpenSignal)
  useOnIncrease(soundOpenSignal, () => openAndScrollToStep('sound'))
  // The references are a section within the idea, which scrolls into view itself.
  useOnIncrease(referencesOpenSignal, () => setOpenStep('idea'))

  return {
    getStepToggleProps: (name: StepName) => ({
      isOpen: openStep === name,
      onToggle: () => setOpenStep(openStep === name ? null : name),
    }),
    openAndScrollToStep,
    scrollSignals,
  }
}

/**
 * Calls `onIncrease` when the number has increased. It is called during the render, so that React
 * renders again with the new state before it displays anything.
 */
function useOnIncrease(number: number, onIncrease: () => void) {
  // Start at 0, to notice clicks from before this form was mounted. For example, "Review audio" on
  // another tab first switches to this one.
  const [previousNumber, setPreviousNumber] = useState(0)
  if (number === previousNumber) return
  setPreviousNumber(number)
  // The number can also be reset to 0.
  if (number > previousNumber) onIncrease()
}
