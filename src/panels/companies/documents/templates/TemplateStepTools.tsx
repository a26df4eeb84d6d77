import type { Loaded } from '../../../../kit/data/index.ts'
import { Button, ErrorNotices, HintText } from '../../../../kit/ui/index.ts'
import { TemplateAppearanceEditor } from '../appearance/TemplateAppearanceEditor.tsx'
import type { Appearance } from '../appearance/useTemplateAppearance.ts'
import type { BlockActions } from '../blocks/BlockActions.ts'
import type { ChooserTarget } from '../blocks/DocumentContentChooser.tsx'
import { BlockCardList } from '../blocks/BlockCardList.tsx'
import type { OpenTemplate } from '../records.ts'
import { STEP, type TemplateSteps } from './useTemplateSteps.ts'

interface TemplateStepToolsProps extends Omit<TemplateReviewToolsProps, 'onEdit'> {
  companyId: number
  template: OpenTemplate
  steps: TemplateSteps
  activeBlockId: number | null
  blockActions: BlockActions
  openChooser: (target: ChooserTarget) => void
  appearance: Appearance
  hasFontError: boolean
  isSaving: boolean
  onTemplateSaved: (template: OpenTemplate) => void
}

/** The tools next to the template's page. Each step of the document builder has its own. */
export function TemplateStepTools(props: TemplateStepToolsProps) {
  const { template, steps } = props
  const returnToDetails = () => void steps.goToStep(STEP.details)
  switch (steps.step) {
    case STEP.details:
      return (
        <BlockCardList
          blocks={template.blocks}
          activeBlockId={props.activeBlockId}
          blockActions={props.blockActions}
          openChooser={props.openChooser}
          areButtonsDisabled={props.isSaving}
          isReadOnly={false}
        />
      )
    case STEP.appearance:
      return (
        <TemplateAppearanceEditor
          companyId={props.companyId}
          templateId={template.id}
          appearance={props.appearance}
          hasFontError={props.hasFontError}
          onTemplateSaved={props.onTemplateSaved}
          onClose={returnToDetails}
        />
      )
    case STEP.review:
      return (
        <TemplateReviewTools
          savedLayout={props.savedLayout}
          canCreateDocument={props.canCreateDocument}
          onCreateDocument={props.onCreateDocument}
          onEdit={returnToDetails}
        />
      )
  }
}

interface TemplateReviewToolsProps {
  /** The page as the service renders it. Displayed next to these tools. */
  savedLayout: Loaded<string>
  canCreateDocument: boolean
  onCreateDocument: () => void
  onEdit: () => void
}

/** In the last step, the user creates a document from the template. */
function TemplateReviewTools(props: TemplateReviewToolsProps) {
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
