import { useMemo, useState } from 'react'
import { useReloadOnResourceChange, usePanelAdapter } from '../../../../kit/context/index.ts'
import { useActionRunner, useStore } from '../../../../kit/data/index.ts'
import { confirmAction, ErrorNotices, Notice } from '../../../../kit/ui/index.ts'
import { pause } from '../../../../lib/pause.ts'
import { DocumentContentChooser } from '../blocks/choosers.tsx'
import { SectionCardList } from '../blocks/SectionCardList.tsx'
import type { ChooserTarget, SectionActions } from '../blocks/SectionActions.ts'
import { deleteDocument, loadDocument } from '../documents.ts'
import { DocumentEditorLayout, useDocumentSectionNavigation } from '../DocumentEditorLayout.tsx'
import { DESIGN_DEFAULTS, readDocumentDesign } from '../page/design.ts'
import { DocumentPrintView } from '../page/DocumentPrintView.tsx'
import type { OpenDocument } from '../records.ts'
import { DocumentDetailFields } from './DocumentDetailFields.tsx'
import { DocumentEditorHeader } from './DocumentEditorHeader.tsx'
import { EditableDocumentPreview } from './EditableDocumentPreview.tsx'
import { useDocumentSave } from './useDocumentSave.ts'
import { useDocumentSectionActions } from './useDocumentSectionActions.ts'
import {
  getDocumentRecipient,
  createDocumentWorkingCopy,
  isDocumentLocked,
  hasUnsavedDocumentChanges,
  type WorkingCopy,
} from './workingCopy.ts'

interface DocumentEditorProps {
  companyId: number
  savedDocument: OpenDocument
  onBack: () => void
  onSaved: (document: OpenDocument) => void
  onDeleted: () => void
}

const LEAVE_QUESTION = 'Discard your unsaved document changes?'
const MAX_RELOAD_MS = 5000

/**
 * By default, the panel's lists reload if an action finds that the document or its company was
 * deleted. That could remove the editor with the unsaved changes.
 */
const skipListReload = () => {}

/**
 * Editor for a document that was generated for a customer. Changes are only saved when the user
 * clicks "Save changes".
 */
export function DocumentEditor(props: DocumentEditorProps) {
  const { companyId, savedDocument, onBack, onSaved, onDeleted } = props
  const [workingCopy] = useState(() => createDocumentWorkingCopy(savedDocument))
  const navigation = useDocumentSectionNavigation()
  const sectionActions = useDocumentSectionActions(workingCopy, companyId, navigation)
  const action = useActionRunner(skipListReload)
  const [chooserTarget, setChooserTarget] = useState<ChooserTarget | null>(null)
  const [printing, setPrinting] = useState(false)
  const editedDocument = useStore(workingCopy.store, (state) => state.document)
  const hasUnsavedChanges = useStore(workingCopy.store, hasUnsavedDocumentChanges)
  const { id, name, html, editor } = editedDocument
  const { handleSaveClick, confirmDiscard } = useDocumentSave(
    workingCopy,
    { companyId, id },
    action,
    onSaved,
  )
  const locked = isDocumentLocked(editedDocument)
  const saving = action.isBusy('save')

  usePanelAdapter({
    view: navigation.view,
    selected: { company_id: companyId, document_id: id, block_id: navigation.activeId },
    // `useDocumentSave` already reports unsaved changes of the document.
    ...((chooserTarget || saving) && { dirty: true }),
  })

  /**
   * Loads the latest version. Does nothing if the user has edited the document in the meantime.
   * Returns false if the response was dropped, because `isStillValid` returned false.
   */
  const reloadDocumentUnlessEdited = async (isStillValid: () => boolean) => {
    const documentBefore = workingCopy.store.getState().document
    const latest = await loadDocument(companyId, id)
    if (!isStillValid()) return false
    workingCopy.replaceUnlessChanged(documentBefore, latest)
    return true
  }
  useReloadOnResourceChange(['company_documents'], reloadDocumentUnlessEdited)

  /**
   * Opens the print preview, and loads the latest version, because a colleague may have changed the
   * document. If that fails or takes too long, the current version is printed.
   */
  const openPrintPreview = () => {
    setPrinting(true)
    const reload = reloadDocumentUnlessEdited(() => true).catch(() => {})
    void action.run('load latest', () => Promise.race([reload, pause(MAX_RELOAD_MS)]))
  }

  const confirmAndDeleteDocument = () => {
    const question = `Delete “${name}”? This soft-deletes the generated document and its My Files entry. The source template is not changed.`
    if (!confirmAction(question)) return
    void action.run('delete', name, async () => {
      await deleteDocument(companyId, id)
      onDeleted()
    })
  }

  return (
    <>
      <DocumentEditorLayout
        label={name}
        record={`document ${id}`}
        navigation={navigation}
        header={
          <DocumentEditorHeader
            document={editedDocument}
            hasUnsavedChanges={hasUnsavedChanges}
            sectionActions={sectionActions}
            saving={saving}
            deleting={action.isBusy('delete')}
            onChange={workingCopy.change}
            onBack={() => confirmDiscard(onBack, LEAVE_QUESTION)}
            onSave={() => void handleSaveClick()}
            onPrint={openPrintPreview}
            onDelete={confirmAndDeleteDocument}
          />
        }
        notices={
          <>
            <ErrorNotices action={action} />
            {editor.snapshot_source === 'reconstructed_from_template' && (
              <Notice tone="warning">
                This older document did not contain an editor snapshot. It was reconstructed from
                its source template; saving will freeze the document-specific copy from this point
                forward.
              </Notice>
            )}
          </>
        }
        tools={
          <>
            <DocumentDetailFields
              workingCopy={workingCopy}
              sectionActions={sectionActions}
              locked={locked}
            />
            <DocumentSections
              workingCopy={workingCopy}
              sectionActions={sectionActions}
              openChooser={setChooserTarget}
              locked={locked}
              busy={saving}
              activeId={navigation.activeId}
            />
          </>
        }
        page={
          <EditableDocumentPreview
            workingCopy={workingCopy}
            companyId={companyId}
            navigation={navigation}
            locked={locked}
          />
        }
      />
      <DocumentContentChooser
        target={chooserTarget}
        blocks={editor.blocks}
        docType={editedDocument.doc_type}
        sectionActions={sectionActions}
        recipient={getDocumentRecipient(editedDocument)}
        onClose={() => setChooserTarget(null)}
      />
      {printing && html && (
        <DocumentPrintView
          name={name}
          html={html}
          isLoadingLatest={action.isBusy('load latest')}
          onClose={() => setPrinting(false)}
        />
      )}
    </>
  )
}

interface SectionsProps {
  workingCopy: WorkingCopy
  sectionActions: SectionActions
  openChooser: (target: ChooserTarget) => void
  busy: boolean
  locked: boolean
  activeId: number | null
}

function DocumentSections({ workingCopy, busy, locked, ...listProps }: SectionsProps) {
  const blocks = useStore(workingCopy.store, ({ document }) => document.editor.blocks)
  const accent = readDocumentDesign(blocks).accent ?? DESIGN_DEFAULTS.accent
  const swatches = useMemo(() => [accent, '#ffffff', '#f3f4f6'], [accent])
  return (
    <SectionCardList
      {...listProps}
      blocks={blocks}
      areButtonsDisabled={busy || locked}
      isReadOnly={locked}
      swatches={swatches}
    />
  )
}
