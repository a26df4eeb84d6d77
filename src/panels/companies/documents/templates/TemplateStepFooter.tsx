import { Button } from '../../../../kit/ui/index.ts'
import { STEP, type TemplateSteps } from './useTemplateSteps.ts'

const FORWARD_LABELS = {
  [STEP.details]: 'Continue',
  [STEP.appearance]: 'Review document',
  [STEP.review]: 'Create document',
}

interface TemplateStepFooterProps {
  steps: TemplateSteps
  isSaving: boolean
  hasUnsavedAppearance: boolean
  hasFontError: boolean
  canCreateDocument: boolean
  onCreateDocument: () => void
}

/** The buttons that lead to the previous and to the next step. */
export function TemplateStepFooter(props: TemplateStepFooterProps) {
  const { steps, isSaving, hasUnsavedAppearance, hasFontError } = props
  const { canCreateDocument, onCreateDocument } = props
  const isLastStep = steps.step === STEP.review
  // Before the next step, the user has to save the appearance, and to retry or replace fonts that
  // couldn't be loaded. "Create document" in the tools of the last step doesn't require this.
  const isAppearanceReady = !hasUnsavedAppearance && !hasFontError
  const canGoForward = isAppearanceReady && (isLastStep ? canCreateDocument : !isSaving)
  return (
    <>
      <span>
        {hasUnsavedAppearance
          ? 'Save appearance before continuing.'
          : 'Template changes save as you work.'}
      </span>
      <Button
        size="small"
        data-qv-way-back=""
        disabled={isSaving}
        onClick={() => void steps.goBack()}
      >
        Back
      </Button>
      <Button
        tone="primary"
        size="small"
        disabled={!canGoForward}
        onClick={isLastStep ? onCreateDocument : () => void steps.goForward()}
      >
        {FORWARD_LABELS[steps.step]}
      </Button>
    </>
  )
}
