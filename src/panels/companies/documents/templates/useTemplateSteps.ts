import { useState } from 'react'
import { useConfirmLeave } from '../../../../kit/context/index.ts'
import { useFocusFirstError } from '../../../../kit/data/index.ts'
import type { Appearance } from '../appearance/useTemplateAppearance.ts'
import type { BlockNavigation } from '../DocumentEditorLayout.tsx'
import type { TemplateState } from './useDocumentTemplate.ts'

/**
 * Steps of the document builder, numbered in their order. The first one is choosing a template in
 * the list, so going to it closes the editor.
 */
export const STEP = { start: 1, details: 2, appearance: 3, review: 4 } as const

export type Step = (typeof STEP)[keyof typeof STEP]

/** A step that the editor displays. */
export type TemplateStep = Exclude<Step, typeof STEP.start>

interface TemplateStepsOptions {
  templateState: TemplateState
  appearance: Appearance
  navigation: BlockNavigation
  onClose: () => void
}

export type TemplateSteps = ReturnType<typeof useTemplateSteps>

/** Holds the current step of the document builder. Going to another step first saves or asks. */
export function useTemplateSteps(options: TemplateStepsOptions) {
  const { templateState, appearance, navigation, onClose } = options
  const [step, setStep] = useState<TemplateStep>(STEP.details)
  const [reviewStepVisits, setReviewStepVisits] = useState(0)
  const confirmLeave = useConfirmLeave('Discard unsaved template changes?')
  const firstError = useFocusFirstError()

  /**
   * Waits for pending saves, then calls `leave`, which leaves the current step. If a save fails,
   * the step stays open, and the field with the error gets the focus.
   */
  async function leaveAfterSaves(leave: () => void) {
    // If a save fails, look for its error in the form or panel that has the focus now.
    firstError.rememberSubmittedForm()
    const areChangesSaved = await templateState.waitForSaves()
    if (areChangesSaved) askAboutUnsavedChanges(leave)
    else firstError.focusAfterRender()
  }

  /** Calls `leave`. If there are unsaved changes, the user first has to agree to lose them. */
  function askAboutUnsavedChanges(leave: () => void) {
    // The appearance has its own question.
    if (appearance.dirty) appearance.confirmDiscard(leave)
    else confirmLeave(leave)
  }

  async function goToStep(targetStep: Step) {
    if (targetStep === step) return
    await leaveAfterSaves(() => {
      // Unsaved text is lost when its fields are removed. The appearance isn't, because it is kept
      // outside of its step.
      appearance.discard()
      if (targetStep === STEP.start) return onClose()
      if (targetStep === STEP.review) setReviewStepVisits((count) => count + 1)
      navigation.setView(targetStep === STEP.review ? 'preview' : 'structure')
      setStep(targetStep)
    })
  }

  return {
    step,
    /** Number of times that the review step was opened. Its preview reloads on each visit. */
    reviewStepVisits,
    leaveAfterSaves,
    goToStep,
    goBack: () => goToStep((step - 1) as Step),
    /** Not for the review step, which is the last one. */
    goForward: () => goToStep((step + 1) as Step),
  }
}
