import { useState } from 'react'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import {
  Button,
  ErrorNotices,
  Notice,
  PanelTabs,
  HtmlDocumentFrame,
  RecordStates,
} from '../../../../kit/ui/index.ts'
import type { TabProps } from '../../editor/tabs.ts'
import { TemplateAppearanceEditor } from '../appearance/TemplateAppearanceEditor.tsx'
import { useTemplateAppearance } from '../appearance/useTemplateAppearance.ts'
import { DocumentContentChooser } from '../blocks/choosers.tsx'
import { BlockCardList } from '../blocks/BlockCardList.tsx'
import type { ChooserTarget } from '../blocks/BlockActions.ts'
import { DocumentEditorLayout, useBlockNavigation } from '../DocumentEditorLayout.tsx'
import type { OpenTemplate } from '../records.ts'
import { DocumentTemplateHeader } from './DocumentTemplateHeader.tsx'
import { DocumentCreation, useCreateDocumentDialogState } from './DocumentCreation.tsx'
import { DesignImportNotice } from './DesignImportNotice.tsx'
import { TemplatePage, useTemplatePageData } from './TemplatePage.tsx'
import { TemplateReviewStep, TemplateStepFooter } from './TemplateSteps.tsx'
import { useDocumentTemplate, type TemplateState } from './useDocumentTemplate.ts'
import { useTemplateBlockActions } from './useTemplateBlockActions.ts'
import { STEP, useTemplateSteps, type Step } from './useTemplateSteps.ts'

interface TemplateEditorProps extends Pick<TabProps, 'onSaved' | 'openTab'> {
  companyId: number
  id: number
  /**
   * Number of requests to open the "Create a document" dialog. Each time it increases, the dialog
   * opens.
   */
  createDocumentRequestCount: number
  /** Called when the template list needs to be reloaded. */
  onListOutdated: () => void
  onClose: () => void
  onDeleted: () => void
}

/** Editor for a template. Its steps lead from the blocks to a finished document. */
export function DocumentTemplateEditor(props: TemplateEditorProps) {
  const { companyId, id, onClose } = props
  const templateState = useDocumentTemplate(companyId, id)
  return (
    <>
      {!templateState.record.data && (
        <div>
          <Button tone="quiet" size="small" data-qv-way-back="" onClick={onClose}>
            ‹ All templates
          </Button>
        </div>
      )}
      <RecordStates loadState={templateState.record}>
        {(template) => (
          <DocumentTemplateBuilder {...props} templateState={templateState} template={template} />
        )}
      </RecordStates>
    </>
  )
}

const STEP_TABS = [
  { value: String(STEP.start), label: '1. Start' },
  { value: String(STEP.details), label: '2. Add details' },
  { value: String(STEP.appearance), label: '3. Make it yours' },
  { value: String(STEP.review), label: '4. Review & use' },
]

interface BuilderProps extends TemplateEditorProps {
  templateState: TemplateState
  template: OpenTemplate
}

function DocumentTemplateBuilder(props: BuilderProps) {
  const { companyId, id, templateState, template, openTab, onClose } = props
  const { action, replaceTemplate } = templateState
  const { blocks, doc_type } = template
  const navigation = useBlockNavigation()
  const appearance = useTemplateAppearance(companyId, template, replaceTemplate)
  const steps = useTemplateSteps({ templateState, appearance, navigation, onClose })
  const { step, goToStep } = steps
  const { design, fonts, savedLayout } = useTemplatePageData(companyId, template, appearance, steps)
  const blockActions = useTemplateBlockActions(templateState, {
    companyId,
    showBlockOnPage: navigation.showBlockOnPage,
    onOpenPricebook: () => void steps.leaveAfterSaves(() => openTab('products')),
  })
  const [chooserTarget, setChooserTarget] = useState<ChooserTarget | null>(null)
  const [isCreatingDocument, setCreatingDocument] = useCreateDocumentDialogState(
    props.createDocumentRequestCount,
  )

  const isSaving = action.busy || appearance.saving
  const isDialogOpen = chooserTarget !== null || isCreatingDocument
  const preventsReload = isSaving || isDialogOpen || step === STEP.appearance
  usePanelAdapter({
    view: `templates:templates:${navigation.view}`,
    selected: { company_id: companyId, template_id: id, block_id: navigation.activeBlockId },
    // While `dirty` is true, the template isn't reloaded. Otherwise, omit it, because only the fields
    // know whether there are unsaved changes.
    ...(preventsReload && { dirty: true }),
  })
  const canCreateDocument = !isSaving && template.status !== 'archived'
  // Before the next step, the user has to save the appearance, and to retry or replace fonts that
  // couldn't be loaded. "Create document" in the review step doesn't require this.
  const isAppearanceReady = !appearance.dirty && !fonts.error
  const canGoForward = isAppearanceReady && (step === STEP.review ? canCreateDocument : !isSaving)

  const stepTools = {
    [STEP.details]: (
      <BlockCardList
        blocks={blocks}
        activeBlockId={navigation.activeBlockId}
        blockActions={blockActions}
        openChooser={setChooserTarget}
        areButtonsDisabled={isSaving}
        isReadOnly={false}
      />
    ),
    [STEP.appearance]: (
      <TemplateAppearanceEditor
        companyId={companyId}
        templateId={id}
        appearance={appearance}
        hasFontError={Boolean(fonts.error)}
        onClose={() => void goToStep(STEP.details)}
      />
    ),
    [STEP.review]: (
      <TemplateReviewStep
        savedLayout={savedLayout}
        canCreateDocument={canCreateDocument}
        onCreateDocument={() => setCreatingDocument(true)}
        onEdit={() => void goToStep(STEP.details)}
      />
    ),
  }
  return (
    <>
      <DocumentEditorLayout
        label={template.name}
        record={`document template ${id}`}
        navigation={navigation}
        header={
          <DocumentTemplateHeader
            templateState={templateState}
            template={template}
            isSaving={isSaving}
            onBack={() => void goToStep(STEP.start)}
            onEditAppearance={() => void goToStep(STEP.appearance)}
            onListOutdated={props.onListOutdated}
            onCompanyOutdated={props.onSaved}
            onDeleted={props.onDeleted}
          />
        }
        notices={
          <>
            <ErrorNotices actionRunner={action} />
            <DesignImportNotice blocks={blocks} />
            {fonts.error && (
              <Notice tone="error" onRetry={() => void fonts.reload()} retrying={fonts.refreshing}>
                {fonts.error}
              </Notice>
            )}
          </>
        }
        steps={
          <PanelTabs
            label="Document builder step"
            value={String(step)}
            options={STEP_TABS}
            disabled={isSaving}
            onChange={(nextStep) => void goToStep(Number(nextStep) as Step)}
          />
        }
        step={step}
        tools={stepTools[step]}
        page={
          step === STEP.review && savedLayout.data ? (
            <HtmlDocumentFrame
              className="qv-document-layout"
              title="Saved document layout preview"
              html={savedLayout.data}
            />
          ) : (
            <TemplatePage
              template={template}
              design={design}
              fontCss={fonts.data ?? ''}
              activeBlockId={step === STEP.details ? navigation.activeBlockId : null}
            />
          )
        }
        footer={
          <TemplateStepFooter
            step={step}
            hasUnsavedAppearance={appearance.dirty}
            canGoBack={!isSaving}
            canGoForward={canGoForward}
            onBack={() => void steps.goBack()}
            onForward={() =>
              step === STEP.review ? setCreatingDocument(true) : void steps.goForward()
            }
          />
        }
      />
      <DocumentContentChooser
        target={chooserTarget}
        blocks={blocks}
        docType={doc_type}
        blockActions={blockActions}
        onClose={() => setChooserTarget(null)}
      />
      <DocumentCreation
        companyId={companyId}
        template={template}
        isDialogOpen={isCreatingDocument}
        onDialogClose={() => setCreatingDocument(false)}
        openTab={openTab}
      />
    </>
  )
}
