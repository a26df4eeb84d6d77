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
import { SectionCardList } from '../blocks/SectionCardList.tsx'
import type { ChooserTarget } from '../blocks/SectionActions.ts'
import { DocumentEditorLayout, useDocumentSectionNavigation } from '../DocumentEditorLayout.tsx'
import { DocumentPrintView } from '../page/DocumentPrintView.tsx'
import type { OpenTemplate } from '../records.ts'
import { DocumentTemplateHeader } from './DocumentTemplateHeader.tsx'
import { GenerateDocumentDialog } from './GenerateDocumentDialog.tsx'
import { DesignImportNotice } from './DesignImportNotice.tsx'
import { TemplatePage, useTemplatePageData } from './TemplatePage.tsx'
import type { GenerateResult } from './templates.ts'
import { TemplateReviewStep, TemplateStepFooter } from './TemplateSteps.tsx'
import {
  useDocumentTemplate,
  useTemplateSectionActions,
  type TemplateState,
} from './useDocumentTemplate.ts'
import { STEP, useTemplateSteps } from './useTemplateSteps.ts'

interface TemplateEditorProps extends Pick<TabProps, 'onSaved' | 'openTab'> {
  companyId: number
  id: number
  /**
   * Number of requests to open the "Create a document" dialog. Each time it increases, the dialog
   * opens.
   */
  generateRequestCount: number
  /** Called when the template list needs to be reloaded. */
  onListOutdated: () => void
  onClose: () => void
  onDeleted: () => void
}

/** Editor for a template. Its steps lead from the sections to a finished document. */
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
      <RecordStates load={templateState.record}>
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
  const navigation = useDocumentSectionNavigation()
  const appearance = useTemplateAppearance(companyId, template, replaceTemplate)
  const steps = useTemplateSteps({ templateState, appearance, navigation, onClose })
  const { step, goToStep } = steps
  const { design, fonts, savedLayout } = useTemplatePageData(companyId, template, appearance, steps)
  const sectionActions = useTemplateSectionActions(templateState, {
    companyId,
    show: navigation.show,
    openPricebook: () => void steps.leaveAfterSaves(() => openTab('products')),
  })
  const [chooserTarget, setChooserTarget] = useState<ChooserTarget | null>(null)
  const [isGenerating, setGenerating] = useGenerateDialogState(props.generateRequestCount)
  const [printedDocument, setPrintedDocument] = useState<GenerateResult | null>(null)

  const isSaving = action.busy || appearance.saving
  const isDialogOpen = chooserTarget !== null || isGenerating
  usePanelAdapter({
    view: `templates:templates:${navigation.view}`,
    selected: { company_id: companyId, template_id: id, block_id: navigation.activeId },
    // Don't refresh the template during a save, while a dialog is open, or while the user edits its
    // appearance.
    ...((isSaving || isDialogOpen || step === STEP.appearance) && { dirty: true }),
  })
  const canCreateDocument = !isSaving && template.status !== 'archived'
  // Unlike "Create document" in the review step, the button in the footer is also disabled if a font
  // couldn't be loaded. The user first has to retry or choose another one.
  const canGoForward =
    !isSaving && !appearance.dirty && !fonts.error && (step !== STEP.review || canCreateDocument)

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
            sectionActions={sectionActions}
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
            <ErrorNotices action={action} />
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
            onChange={(nextStep) => void goToStep(Number(nextStep))}
          />
        }
        step={step}
        tools={
          <>
            {step === STEP.details && (
              <SectionCardList
                blocks={blocks}
                activeId={navigation.activeId}
                sectionActions={sectionActions}
                openChooser={setChooserTarget}
                areButtonsDisabled={isSaving}
                isReadOnly={false}
              />
            )}
            {step === STEP.appearance && (
              <TemplateAppearanceEditor
                companyId={companyId}
                templateId={id}
                appearance={appearance}
                hasFontError={Boolean(fonts.error)}
                onClose={() => void goToStep(STEP.details)}
              />
            )}
            {step === STEP.review && (
              <TemplateReviewStep
                savedLayout={savedLayout}
                canCreateDocument={canCreateDocument}
                onCreateDocument={() => setGenerating(true)}
                onEdit={() => void goToStep(STEP.details)}
              />
            )}
          </>
        }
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
              activeId={step === STEP.details ? navigation.activeId : null}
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
            onForward={() => (step === STEP.review ? setGenerating(true) : void steps.goForward())}
          />
        }
      />
      <DocumentContentChooser
        target={chooserTarget}
        blocks={blocks}
        docType={doc_type}
        sectionActions={sectionActions}
        onClose={() => setChooserTarget(null)}
      />
      {isGenerating && (
        <GenerateDocumentDialog
          companyId={companyId}
          template={template}
          onClose={() => setGenerating(false)}
          onGenerated={(result) => {
            setGenerating(false)
            if (result.id) openTab('documents', { documentId: result.id })
            else setPrintedDocument(result)
          }}
        />
      )}
      {printedDocument && (
        <DocumentPrintView
          name={printedDocument.name || 'Document'}
          html={printedDocument.html}
          onClose={() => setPrintedDocument(null)}
        />
      )}
    </>
  )
}

/**
 * Returns whether the "Create a document" dialog is open, and the setter for it. The dialog also
 * opens when `requestCount` increases, because another part of the app can request it while the
 * template is already open.
 */
function useGenerateDialogState(requestCount: number) {
  const [isOpen, setOpen] = useState(requestCount > 0)
  const [handledRequestCount, setHandledRequestCount] = useState(requestCount)
  if (requestCount !== handledRequestCount) {
    setHandledRequestCount(requestCount)
    setOpen(true)
  }
  return [isOpen, setOpen] as const
}
