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

  // The buttons "Review audio" and "Add image or sample to Brief" are outside of this form.
  const openSoundClickCount = useVideo((state) => state.openSoundClickCount)
  useOnNewClick(openSoundClickCount, () => openAndScrollToStep('sound'))
  const openReferencesClickCount = useVideo((state) => state.openReferencesClickCount)
  // The references are a section within the idea, which scrolls into view itself.
  useOnNewClick(openReferencesClickCount, () => setOpenStep('idea'))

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
 * Calls `onClick` when the number of clicks has increased. It is called during the render, so that
 * React renders again with the new state before it displays anything.
 */
function useOnNewClick(clickCount: number, onClick: () => void) {
  // Start at 0, because the button may be on another tab. The click then mounts this form.
  const [handledClickCount, setHandledClickCount] = useState(0)
  if (clickCount === handledClickCount) return
  setHandledClickCount(clickCount)
  // The count can also be reset to 0.
  if (clickCount > handledClickCount) onClick()
}
