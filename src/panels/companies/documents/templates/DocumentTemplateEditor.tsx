import { useMemo, useState } from 'react'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import { useLoad, type Loaded } from '../../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  HintText,
  Notice,
  PanelTabs,
  HtmlDocumentFrame,
  RecordStates,
} from '../../../../kit/ui/index.ts'
import type { TabProps } from '../../editor/tabs.ts'
import { TemplateAppearanceEditor } from '../appearance/TemplateAppearanceEditor.tsx'
import { useTemplateAppearance } from '../appearance/useTemplateAppearance.ts'
import { getRecipientFromSections } from '../blocks/blocks.ts'
import { DocumentContentChooser } from '../blocks/choosers.tsx'
import { SectionCardList } from '../blocks/SectionCardList.tsx'
import type { ChooserTarget } from '../blocks/SectionActions.ts'
import { DocumentEditorLayout, useDocumentSectionNavigation } from '../DocumentEditorLayout.tsx'
import { DESIGN_DEFAULTS, readDocumentDesign } from '../page/design.ts'
import { DocumentPage } from '../page/DocumentPage.tsx'
import { DocumentPrintView } from '../page/DocumentPrintView.tsx'
import { useDocumentFontCss } from '../page/useDocumentFontCss.ts'
import type { OpenTemplate } from '../records.ts'
import { DocumentTemplateHeader } from './DocumentTemplateHeader.tsx'
import { GenerateDocumentDialog } from './GenerateDocumentDialog.tsx'
import { DesignImportNotice } from './DesignImportNotice.tsx'
import { loadTemplatePreview, type GenerateResult } from './templates.ts'
import {
  useDocumentTemplate,
  useTemplateSectionActions,
  type TemplateState,
} from './useDocumentTemplate.ts'
import { STEP, useTemplateSteps, type TemplateStep } from './useTemplateSteps.ts'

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
  const navigation = useDocumentSectionNavigation()
  const [chooserTarget, setChooserTarget] = useState<ChooserTarget | null>(null)
  const [isGenerating, setGenerating] = useGenerateDialogState(props.generateRequestCount)
  const [printedDocument, setPrintedDocument] = useState<GenerateResult | null>(null)
  const appearance = useTemplateAppearance(companyId, template, replaceTemplate)
  const steps = useTemplateSteps({ templateState, appearance, navigation, onClose })
  const { step, goToStep } = steps
  const sectionActions = useTemplateSectionActions(templateState, {
    companyId,
    show: navigation.show,
    openPricebook: () => void steps.leaveAfterSaves(() => openTab('products')),
  })
  const { blocks, preview, doc_type, brand_name, document_meta, status } = template
  const savedDesign = useMemo(() => readDocumentDesign(blocks), [blocks])
  const design = step === STEP.appearance ? appearance.design : savedDesign
  const fonts = useDocumentFontCss(companyId, design)
  const page = useMemo(
    () => ({ doc_type, brand_name, preview, document_meta }),
    [doc_type, brand_name, preview, document_meta],
  )
  const accent = savedDesign.accent ?? DESIGN_DEFAULTS.accent
  const swatches = useMemo(() => [accent, '#ffffff', '#f3f4f6'], [accent])
  const savedLayout = useLoad(
    // The visits are part of the key, so that each one loads the preview again.
    ['template layout', companyId, id, steps.reviewStepVisits],
    (signal) => loadTemplatePreview(companyId, id, getRecipientFromSections(blocks), signal),
    { enabled: step === STEP.review },
  )
  const isSaving = action.busy || appearance.saving
  const isDialogOpen = chooserTarget !== null || isGenerating
  usePanelAdapter({
    view: `templates:templates:${navigation.view}`,
    selected: { company_id: companyId, template_id: id, block_id: navigation.activeId },
    // Don't refresh the template during a save, while a dialog is open, or while the user edits its
    // appearance.
    ...((isSaving || isDialogOpen || step === STEP.appearance) && { dirty: true }),
  })
  const isBlockedByArchive = step === STEP.review && status === 'archived'
  const canGoForward = !isSaving && !appearance.dirty && !fonts.error && !isBlockedByArchive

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
                swatches={swatches}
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
                layout={savedLayout}
                canCreateDocument={!isSaving && status !== 'archived'}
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
            <DocumentPage
              blocks={blocks}
              design={design}
              page={page}
              fontCss={fonts.data ?? ''}
              activeId={step === STEP.details ? navigation.activeId : null}
            >
              <HintText>
                This is the template for all customers; “Create document” makes a copy for one
                customer. Click a section to jump to it on the page. Text sections edit in place;
                pricing and clause sections link out to where that data lives.
              </HintText>
            </DocumentPage>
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

const FORWARD_LABELS = { 2: 'Continue', 3: 'Review document', 4: 'Create document' } as const

interface TemplateStepFooterProps {
  step: TemplateStep
  hasUnsavedAppearance: boolean
  canGoBack: boolean
  canGoForward: boolean
  onBack: () => void
  onForward: () => void
}

function TemplateStepFooter(props: TemplateStepFooterProps) {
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
  /** The page as the service renders it, for a comparison with the editor's preview. */
  layout: Loaded<string>
  canCreateDocument: boolean
  onCreateDocument: () => void
  onEdit: () => void
}

function TemplateReviewStep(props: TemplateReviewStepProps) {
  const { layout, canCreateDocument, onCreateDocument, onEdit } = props
  return (
    <div className="qv-document-review">
      <h3>Ready for a final look</h3>
      <HintText>
        Review the customer, pricing and terms. Your reusable template is saved; creating a document
        makes a separate copy.
      </HintText>
      <ErrorNotices load={layout} />
      <Button tone="primary" disabled={!canCreateDocument} onClick={onCreateDocument}>
        Create document
      </Button>
      <Button busy={layout.refreshing} onClick={() => void layout.reload()}>
        {layout.refreshing ? 'Preparing preview…' : 'Preview saved layout'}
      </Button>
      <Button tone="quiet" onClick={onEdit}>
        Edit details
      </Button>
    </div>
  )
}
