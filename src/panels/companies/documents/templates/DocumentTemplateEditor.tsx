/*
 * Loads a template and lays out its editor: header, notices, steps, tools, page and footer.
 * `useDocumentTemplate` holds the record and the runner for its changes, and its state is passed
 * on to the hooks for the steps and the block actions. The hooks build on each other: the steps
 * need the appearance and the navigation, and the page data needs the appearance and the steps.
 * Both dialogs are rendered beside the layout, with their open state held here, since the buttons
 * that open them are in different parts of the layout.
 */
import { useState } from 'react'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import {
  Button,
  ErrorNotices,
  Notice,
  HtmlDocumentFrame,
  RecordOrStatus,
} from '../../../../kit/ui/index.ts'
import type { TabProps } from '../../editor/tabs.ts'
import { useTemplateAppearance } from '../appearance/useTemplateAppearance.ts'
import { DocumentContentChooser, type ChooserTarget } from '../blocks/DocumentContentChooser.tsx'
import { DocumentEditorLayout, useBlockNavigation } from '../DocumentEditorLayout.tsx'
import type { OpenTemplate } from '../records.ts'
import { DocumentTemplateHeader } from './DocumentTemplateHeader.tsx'
import { DocumentCreation } from './DocumentCreation.tsx'
import { DesignImportNotice } from './DesignImportNotice.tsx'
import { TemplatePage } from './TemplatePage.tsx'
import { TemplateStepFooter, TemplateStepTabs } from './TemplateStepNavigation.tsx'
import { TemplateStepTools } from './TemplateStepTools.tsx'
import { useDocumentTemplate, type TemplateState } from './useDocumentTemplate.ts'
import { useTemplateBlockActions } from './useTemplateBlockActions.ts'
import { useTemplatePageData } from './useTemplatePageData.ts'
import { STEP, useTemplateSteps } from './useTemplateSteps.ts'

interface TemplateEditorProps extends Pick<TabProps, 'onSaved' | 'openTab'> {
  companyId: number
  id: number
  /** Increase this number to open the "Create a document" dialog. */
  documentDialogOpenSignal: number
  /** Called when the template list needs to be reloaded. */
  onListOutdated: () => void
  onClose: () => void
  onDeleted: () => void
}

/** Editor for a template. Its steps lead from the blocks to a finished document. */
export function DocumentTemplateEditor(props: TemplateEditorProps) {
  const { companyId, id, onClose } = props
  const templateState = useDocumentTemplate(companyId, id)
  // The header with its own way back exists only once the template has loaded. This button lets
  // the user leave while it is loading or if loading has failed.
  return (
    <>
      {!templateState.record.data && (
        <div>
          <Button tone="quiet" size="small" data-qv-way-back="" onClick={onClose}>
            ‹ All templates
          </Button>
        </div>
      )}
      <RecordOrStatus loadState={templateState.record}>
        {(template) => (
          <LoadedTemplateEditor {...props} templateState={templateState} template={template} />
        )}
      </RecordOrStatus>
    </>
  )
}

interface LoadedTemplateEditorProps extends TemplateEditorProps {
  templateState: TemplateState
  template: OpenTemplate
}

/**
 * A component of its own, because its hooks need a loaded template and hooks can't be called
 * conditionally.
 */
function LoadedTemplateEditor(props: LoadedTemplateEditorProps) {
  const { companyId, id, templateState, template, openTab, onClose } = props
  const { action, replaceTemplate } = templateState
  const { blocks } = template

  // Shared by the steps, the block actions, the layout and the page, so that they agree on the
  // active block.
  const navigation = useBlockNavigation()
  // Kept outside of its step, because the page displays unsaved changes to the appearance, and
  // leaving a step asks about them.
  const appearance = useTemplateAppearance(companyId, template, replaceTemplate)
  const steps = useTemplateSteps({ templateState, appearance, navigation, onClose })
  const { step, goToStep } = steps
  // `savedLayout` is HTML that replaces the rendered page in the review step. Until its data is
  // there, that step displays `TemplatePage` like the others.
  const { design, fonts, savedLayout } = useTemplatePageData(companyId, template, appearance, steps)
  // A font error doesn't hide the page, which is displayed with the CSS at hand or none. The tools
  // and the footer receive this flag, and the notice above the page offers a retry.
  const hasFontError = Boolean(fonts.error)
  const blockActions = useTemplateBlockActions(templateState, {
    companyId,
    showBlockOnPage: navigation.showBlockOnPage,
    // Passed as a callback instead of being called here, so that `leaveAfterSaves` controls when
    // the tab changes.
    onOpenPricebook: () => void steps.leaveAfterSaves(() => openTab('products')),
  })
  // The appearance reports its saves separately from `action`, so both must be checked. Checking
  // one alone would leave controls enabled during a save of the other.
  const isSaving = action.busy || appearance.saving

  // Null means that the chooser is closed. Otherwise, the value tells it what it was opened for.
  const [chooserTarget, setChooserTarget] = useState<ChooserTarget | null>(null)
  const [isDocumentDialogOpen, setDocumentDialogOpen] = useDialogOpenedBySignal(
    props.documentDialogOpenSignal,
  )
  // Shared by the tools and the footer, so that both offer creation under the same conditions. A
  // draft qualifies if nothing is being saved, an archived template doesn't.
  const canCreateDocument = !isSaving && template.status !== 'archived'
  const openDocumentDialog = () => setDocumentDialogOpen(true)

  const isDialogOpen = chooserTarget !== null || isDocumentDialogOpen
  // The appearance step counts as a whole, even without changes. An open dialog counts too,
  // because its state is held in this component.
  const shouldDelayReload = isSaving || isDialogOpen || step === STEP.appearance
  // If nothing delays the reload, `false` is spread, which adds no field. `dirty` is then absent
  // and not set to false.
  usePanelAdapter({
    view: `templates:templates:${navigation.view}`,
    selected: { company_id: companyId, template_id: id, block_id: navigation.activeBlockId },
    // The panel doesn't reload while one of its components reports `dirty: true`. For unsaved text,
    // the fields do this.
    ...(shouldDelayReload && { dirty: true }),
  })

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
        steps={<TemplateStepTabs steps={steps} isDisabled={isSaving} />}
        step={step}
        tools={
          <TemplateStepTools
            companyId={companyId}
            template={template}
            steps={steps}
            activeBlockId={navigation.activeBlockId}
            blockActions={blockActions}
            openChooser={setChooserTarget}
            appearance={appearance}
            hasFontError={hasFontError}
            isSaving={isSaving}
            onTemplateSaved={replaceTemplate}
            savedLayout={savedLayout}
            canCreateDocument={canCreateDocument}
            onCreateDocument={openDocumentDialog}
          />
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
              activeBlockId={step === STEP.details ? navigation.activeBlockId : null}
            />
          )
        }
        footer={
          <TemplateStepFooter
            steps={steps}
            isSaving={isSaving}
            hasUnsavedAppearance={appearance.dirty}
            hasFontError={hasFontError}
            canCreateDocument={canCreateDocument}
            onCreateDocument={openDocumentDialog}
          />
        }
      />
      <DocumentContentChooser
        target={chooserTarget}
        blocks={blocks}
        docType={template.doc_type}
        blockActions={blockActions}
        onClose={() => setChooserTarget(null)}
      />
      <DocumentCreation
        companyId={companyId}
        template={template}
        isDialogOpen={isDocumentDialogOpen}
        onDialogClose={() => setDocumentDialogOpen(false)}
        openTab={openTab}
      />
    </>
  )
}

/**
 * Holds whether a dialog is open. The parent opens it by increasing `openSignal`, for example from 0
 * to 1, and this component can open and close it at any time.
 */
function useDialogOpenedBySignal(openSignal: number) {
  // A signal above 0 at the first render opens the dialog at once, so the parent can mount the
  // editor and request the dialog in one step.
  const [isOpen, setOpen] = useState(openSignal > 0)
  const [lastOpenSignal, setLastOpenSignal] = useState(openSignal)
  // Setting state during rendering makes React render again before it shows the outdated result,
  // so no effect is needed. The signal must be stored here, or the condition would stay true and
  // the renders would never end. If the signal goes from 1 to 2, the dialog opens. If the user
  // then closes it, it stays closed while the signal is 2, until another number arrives.
  if (openSignal !== lastOpenSignal) {
    setLastOpenSignal(openSignal)
    setOpen(true)
  }
  // `as const` makes this a pair with a type for each position, so that callers can destructure it
  // like the result of `useState`.
  return [isOpen, setOpen] as const
}
