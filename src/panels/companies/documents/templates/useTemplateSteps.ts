import { useState } from 'react'
import { useConfirmLeave } from '../../../../kit/context/index.ts'
import { useFocusFirstError } from '../../../../kit/data/index.ts'
import type { Appearance } from '../appearance/useTemplateAppearance.ts'
import type { SectionNavigation } from '../DocumentEditorLayout.tsx'
import type { TemplateState } from './useDocumentTemplate.ts'

/**
 * Steps of the document builder. The first one is choosing a template in the list, so going to it
 * closes the editor.
 */
export const STEP = { start: 1, details: 2, appearance: 3, review: 4 } as const

/** A step that the editor displays. */
export type TemplateStep = 2 | 3 | 4

interface TemplateStepsOptions {
  templateState: TemplateState
  appearance: Appearance
  navigation: SectionNavigation
  onClose: () => void
}

/** Holds the current step of the document builder. Going to another step first saves or asks. */
export function useTemplateSteps(options: TemplateStepsOptions) {
  const { templateState, appearance, navigation, onClose } = options
  const [step, setStep] = useState<TemplateStep>(STEP.details)
  const [reviewStepVisits, setReviewStepVisits] = useState(0)
  const confirmLeave = useConfirmLeave('Discard unsaved template changes?')
  const firstError = useFocusFirstError()

  /**
   * Waits for pending saves and asks before discarding unsaved changes, then calls `leave`, which
   * leaves the current step. If a save fails, the step stays open, and the field with the error
   * gets the focus.
   */
  async function leaveAfterSaves(leave: () => void) {
    firstError.rememberSubmittedForm()
    if (!(await templateState.waitForSaves())) return firstError.focusAfterRender()
    // Unsaved appearance settings have their own question.
    return appearance.dirty ? appearance.confirmDiscard(leave) : confirmLeave(leave)
  }

  async function goToStep(targetStep: number) {
    if (targetStep === step) return
    await leaveAfterSaves(() => {
      appearance.discard()
      if (targetStep === STEP.start) return onClose()
      if (targetStep === STEP.review) setReviewStepVisits((count) => count + 1)
      navigation.setView(targetStep === STEP.review ? 'preview' : 'structure')
      setStep(targetStep as TemplateStep)
    })
  }

  return {
    step,
    /** Number of times that the review step was opened. */
    reviewStepVisits,
    leaveAfterSaves,
    goToStep,
    goBack: () => goToStep(step - 1),
    goForward: () => goToStep(step + 1),
  }
}
