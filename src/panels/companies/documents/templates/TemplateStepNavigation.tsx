import { Button, PanelTabs } from '../../../../kit/ui/index.ts'
import { STEP, type Step, type TemplateSteps } from './useTemplateSteps.ts'

const STEP_TABS = [
  { value: String(STEP.start), label: '1. Start' },
  { value: String(STEP.details), label: '2. Add details' },
  { value: String(STEP.appearance), label: '3. Make it yours' },
  { value: String(STEP.review), label: '4. Review & use' },
]

interface TemplateStepTabsProps {
  steps: TemplateSteps
  isDisabled: boolean
}

/** Tabs that lead to any step of the document builder. */
export const TemplateStepTabs = ({ steps, isDisabled }: TemplateStepTabsProps) => (
  <PanelTabs
    label="Document builder step"
    value={String(steps.step)}
    options={STEP_TABS}
    disabled={isDisabled}
    onChange={(nextStep) => void steps.goToStep(Number(nextStep) as Step)}
  />
)

/** The first step isn't included, because the editor is closed then. */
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
