import type { Loaded } from '../../../../kit/data/index.ts'
import { Button, ErrorNotices, HintText } from '../../../../kit/ui/index.ts'
import { STEP, type TemplateStep } from './useTemplateSteps.ts'

const FORWARD_LABELS = {
  [STEP.details]: 'Continue',
  [STEP.appearance]: 'Review document',
  [STEP.review]: 'Create document',
}

interface TemplateStepFooterProps {
  step: TemplateStep
  hasUnsavedAppearance: boolean
  canGoBack: boolean
  canGoForward: boolean
  onBack: () => void
  onForward: () => void
}

/** The buttons that lead to the previous and to the next step. */
export function TemplateStepFooter(props: TemplateStepFooterProps) {
  const { step, hasUnsavedAppearance, canGoBack, canGoForward, onBack, onForward } = props
  return (
    <>
      <span>
        {hasUnsavedAppearance
          ? 'Save appearance before continuing.'
          : 'Template changes save as you work.'}
      </span>
      <Button size="small" data-qv-way-back="" disabled={!canGoBack} onClick={onBack}>
        Back
      </Button>
      <Button tone="primary" size="small" disabled={!canGoForward} onClick={onForward}>
        {FORWARD_LABELS[step]}
      </Button>
    </>
  )
}

interface TemplateReviewStepProps {
  /** The page as the service renders it. Displayed next to these tools. */
  savedLayout: Loaded<string>
  canCreateDocument: boolean
  onCreateDocument: () => void
  onEdit: () => void
}

/** Tools of the last step, in which the user creates a document from the template. */
export function TemplateReviewStep(props: TemplateReviewStepProps) {
  const { savedLayout, canCreateDocument, onCreateDocument, onEdit } = props
  return (
    <div className="qv-document-review">
      <h3>Ready for a final look</h3>
      <HintText>
        Review the customer, pricing and terms. Your reusable template is saved; creating a document
        makes a separate copy.
      </HintText>
      <ErrorNotices loadState={savedLayout} />
      <Button tone="primary" disabled={!canCreateDocument} onClick={onCreateDocument}>
        Create document
      </Button>
      <Button busy={savedLayout.refreshing} onClick={() => void savedLayout.reload()}>
        {savedLayout.refreshing ? 'Preparing preview…' : 'Preview saved layout'}
      </Button>
      <Button tone="quiet" onClick={onEdit}>
        Edit details
      </Button>
    </div>
  )
}
