import { useEffect, useEffectEvent, useState } from 'react'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import { useLoad } from '../../../../kit/data/index.ts'
import type { TabProps, TabTarget } from '../../editor/tabs.ts'
import { ClauseLibrary } from '../clauses/ClauseLibrary.tsx'
import type { DocumentTemplate } from '../records.ts'
import { CreateDocumentTemplateDialog } from './CreateDocumentTemplateDialog.tsx'
import { DocumentTemplateEditor } from './DocumentTemplateEditor.tsx'
import { TemplateList } from './TemplateList.tsx'
import { loadDocumentTemplates, type TemplateLibrary } from './templates.ts'
import '../documents.css'

interface OpenedTemplate {
  id: number
  /**
   * The editor's "Create a document" dialog opens each time this number increases. 0 doesn't open it.
   */
  documentDialogOpenSignal: number
}

/**
 * The "Document Templates" tab of a company: templates for estimates, contracts, invoices and other
 * documents.
 */
export default function TemplatesTab(props: TabProps) {
  const { detail, tabTarget, clearTabTarget, onSaved, openTab } = props
  const companyId = detail.company.id
  const list = useLoad(
    ['document templates', companyId],
    (signal) => loadDocumentTemplates(companyId, signal),
    { reloadOn: ['company_documents'] },
  )
  const [view, setView] = useState<'templates' | 'clauses'>('templates')
  const [openedTemplate, setOpenedTemplate] = useState<OpenedTemplate | null>(null)
  const [isCreating, setCreating] = useState(false)
  /** The document type that is preselected in a new template: the one that the user chose last. */
  const [newTemplateType, setNewTemplateType] = useState('quote')

  /**
   * Opens the estimate template with its "Create a document" dialog. If there is no such template,
   * opens the dialog for creating one.
   */
  const startCreatingEstimate = ({ templates }: TemplateLibrary) => {
    const template = findEstimateTemplate(templates)
    setView('templates')
    if (template)
      setOpenedTemplate({
        id: template.id,
        documentDialogOpenSignal: (openedTemplate?.documentDialogOpenSignal ?? 0) + 1,
      })
    else {
      setNewTemplateType('estimate')
      setCreating(true)
    }
  }
  useCreateEstimateOnOpen(tabTarget, list.data, startCreatingEstimate, clearTabTarget)

  usePanelAdapter({
    view: `templates:${view}:structure`,
    selected: { company_id: companyId },
    loading: list.loading,
  })
  const openTemplate = (id: number) => setOpenedTemplate({ id, documentDialogOpenSignal: 0 })
  /**
   * Opens the template that was created from an uploaded document. If the user has opened another
   * template during the import, that one stays open.
   */
  const openImportedTemplateAndReloadList = (id: number) => {
    setOpenedTemplate((current) => current ?? { id, documentDialogOpenSignal: 0 })
    void list.reload()
  }
  const closeTemplate = () =>
    setOpenedTemplate((current) => (current === openedTemplate ? null : current))
  if (view === 'clauses')
    return <ClauseLibrary companyId={companyId} onBack={() => setView('templates')} />
  return (
    <>
      {openedTemplate ? (
        <DocumentTemplateEditor
          key={openedTemplate.id}
          companyId={companyId}
          id={openedTemplate.id}
          documentDialogOpenSignal={openedTemplate.documentDialogOpenSignal}
          onListOutdated={() => void list.reload()}
          onSaved={onSaved}
          openTab={openTab}
          onClose={closeTemplate}
          onDeleted={() => {
            list.setData((current) => ({
              ...current,
              templates: current.templates.filter(({ id }) => id !== openedTemplate.id),
            }))
            closeTemplate()
            void list.reload()
          }}
        />
      ) : (
        <TemplateList
          companyId={companyId}
          list={list}
          onOpen={openTemplate}
          onImported={openImportedTemplateAndReloadList}
          onCreate={() => setCreating(true)}
          onOpenClauses={() => setView('clauses')}
        />
      )}
      {isCreating && (
        <CreateDocumentTemplateDialog
          companyId={companyId}
          initialType={newTemplateType}
          onClose={(chosen) => {
            setCreating(false)
            setNewTemplateType(chosen)
          }}
          onCreated={({ id, doc_type }) => {
            setCreating(false)
            setNewTemplateType(doc_type)
            openTemplate(id)
            void list.reload()
          }}
        />
      )}
    </>
  )
}

/**
 * Calls `startCreatingEstimate` if the tab was opened to create an estimate. That's currently the only
 * `templateAction`.
 *
 * 1. The tab is opened with the action, and the templates load.
 * 2. In the render in which they have loaded, this calls `startCreatingEstimate`, so that the list of
 *    templates isn't displayed first.
 * 3. After this render, an effect clears the action, so that it can be requested again. This can't
 *    happen during the render, because it updates the whole panel.
 */
function useCreateEstimateOnOpen(
  { templateAction }: TabTarget,
  library: TemplateLibrary | undefined,
  startCreatingEstimate: (library: TemplateLibrary) => void,
  clearTabTarget: () => void,
) {
  const isRequested = templateAction !== null && library !== undefined
  const [wasRequested, setWasRequested] = useState(false)
  if (isRequested !== wasRequested) {
    setWasRequested(isRequested)
    if (isRequested) startCreatingEstimate(library)
  }

  const clearAction = useEffectEvent(clearTabTarget)
  useEffect(() => {
    if (isRequested) clearAction()
  }, [isRequested])
}

const findEstimateTemplate = (templates: readonly DocumentTemplate[]) => {
  const estimates = templates.filter(({ doc_type }) => doc_type === 'estimate')
  return estimates.find(({ status }) => status === 'active') ?? estimates[0]
}
