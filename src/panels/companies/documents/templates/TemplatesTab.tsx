import { useEffect, useEffectEvent, useState } from 'react'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import {
  runAndTrackWork,
  useActionRunner,
  useRunningWorkNames,
  useLoad,
  type Loaded,
} from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  SelectFilesButton,
  HelpTrigger,
  HintText,
  List,
  ListStatusMessages,
  Row,
  Section,
  ToolWelcome,
} from '../../../../kit/ui/index.ts'
import {
  fileDisplayTitle,
  FileLibraryPicker,
  uploadAcceptAttribute,
  uploadPolicySummary,
  useUploadPolicy,
} from '../../../../files/index.ts'
import { formatCount, formatCountWithNoun, titleCaseKey } from '../../../../lib/text.ts'
import type { TabProps } from '../../editor/tabs.ts'
import { ClauseLibrary } from '../clauses/ClauseLibrary.tsx'
import { TEMPLATES_WELCOME } from '../intro.ts'
import type { DocumentTemplate } from '../records.ts'
import { IMPORT_KINDS, getDocumentTypeLabel } from '../vocabulary.ts'
import { CreateDocumentTemplateDialog } from './CreateDocumentTemplateDialog.tsx'
import { DocumentTemplateEditor } from './DocumentTemplateEditor.tsx'
import {
  createTemplateFromDocument,
  loadDocumentTemplates,
  type TemplateLibrary,
} from './templates.ts'
import '../documents.css'

interface OpenedTemplate {
  id: number
  /**
   * Number of requests to open the "Create a document" dialog in the editor. Each time it
   * increases, the dialog opens.
   */
  createDocumentRequestCount: number
}

/**
 * The "Document Templates" tab of a company: templates for estimates, contracts, invoices and other
 * documents.
 */
export default function TemplatesTab({ detail, tabTarget, onOpened, onSaved, openTab }: TabProps) {
  const companyId = detail.company.id
  const list = useLoad(
    ['document templates', companyId],
    (signal) => loadDocumentTemplates(companyId, signal),
    { reloadOn: ['company_documents'] },
  )
  const [openedTemplate, setOpenedTemplate] = useState<OpenedTemplate | null>(null)
  const [view, setView] = useState<'templates' | 'clauses'>('templates')
  const [isCreating, setCreating] = useState(false)
  /**
   * The document type that is preselected when the user creates a template. This is the type that
   * they chose last.
   */
  const [type, setType] = useState('quote')
  const { templateAction } = tabTarget
  const [handledAction, setHandledAction] = useState<string | null>(null)

  /**
   * Opens the estimate template with its "Create a document" dialog. If there is no such template,
   * opens the dialog for creating one.
   */
  const startCreatingEstimate = (templates: readonly DocumentTemplate[]) => {
    const template = findEstimateTemplate(templates)
    setView('templates')
    if (template)
      setOpenedTemplate({
        id: template.id,
        createDocumentRequestCount: (openedTemplate?.createDocumentRequestCount ?? 0) + 1,
      })
    else {
      setType('estimate')
      setCreating(true)
    }
  }
  // If the tab was opened to create an estimate, wait until the templates have loaded. Remember the
  // handled action, so that it isn't repeated on the next render.
  if (templateAction !== null && templateAction !== handledAction && list.data) {
    setHandledAction(templateAction)
    startCreatingEstimate(list.data.templates)
  }
  if (!templateAction && handledAction) setHandledAction(null)
  const reportOpened = useEffectEvent(onOpened)
  useEffect(() => {
    if (handledAction) reportOpened()
  }, [handledAction])

  usePanelAdapter({
    view: `templates:${view}:structure`,
    selected: { company_id: companyId },
    loading: list.loading,
  })
  const openTemplate = (id: number) => setOpenedTemplate({ id, createDocumentRequestCount: 0 })
  /**
   * Opens the template that was created from an uploaded document. If the user has opened another
   * template during the import, that one stays open.
   */
  const openImportedTemplateAndReloadList = (id: number) => {
    setOpenedTemplate((current) => current ?? { id, createDocumentRequestCount: 0 })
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
          createDocumentRequestCount={openedTemplate.createDocumentRequestCount}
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
          initialType={type}
          onClose={(chosen) => {
            setCreating(false)
            setType(chosen)
          }}
          onCreated={({ id, doc_type }) => {
            setCreating(false)
            setType(doc_type)
            openTemplate(id)
            void list.reload()
          }}
        />
      )}
    </>
  )
}

const findEstimateTemplate = (templates: readonly DocumentTemplate[]) => {
  const estimates = templates.filter(({ doc_type }) => doc_type === 'estimate')
  return estimates.find(({ status }) => status === 'active') ?? estimates[0]
}

interface TemplateListProps {
  companyId: number
  list: Loaded<TemplateLibrary>
  onOpen: (id: number) => void
  onImported: (id: number) => void
  onCreate: () => void
  onOpenClauses: () => void
}

function TemplateList(props: TemplateListProps) {
  const { companyId, list, onOpen, onImported, onCreate, onOpenClauses } = props
  const action = useActionRunner()
  const { policy } = useUploadPolicy('company_documents')
  const [isPicking, setPicking] = useState(false)
  const workName = `template of company ${companyId}`
  // The import of a document may still be running when the user returns to this tab.
  const importing = useRunningWorkNames().includes(workName)
  usePanelAdapter({ dirty: importing || isPicking })
  const importDocumentAsTemplate = (source: File | number, name: string) =>
    void action.run('import', name, async () =>
      onImported(
        (await runAndTrackWork(workName, () => createTemplateFromDocument(companyId, source))).id,
      ),
    )
  const fileProps = {
    accept: uploadAcceptAttribute(policy, IMPORT_KINDS),
    busy: importing,
    onFiles: ([file]: File[]) => file && importDocumentAsTemplate(file, file.name),
  }
  const { templates, stats } = list.data ?? {}
  return (
    <div className="qv-company-documents">
      {stats && (
        <HintText>
          {formatCountWithNoun(stats.total, 'template')} · {formatCount(stats.active)} active ·{' '}
          {formatCount(stats.draft)} draft
        </HintText>
      )}
      <Section
        title="Create, import & clauses"
        isCollapsedOnPhone
        hidesTitleFromAssistant
        className="qv-phone-disclosure"
      >
        <div className="qv-doc-buttons">
          {templates?.length !== 0 && (
            <>
              <SelectFilesButton
                {...fileProps}
                tone="primary"
                size="small"
                title={uploadPolicySummary(policy)}
              >
                {importing ? 'Building template…' : 'Build from a document'}
              </SelectFilesButton>
              <Button size="small" icon="add" onClick={onCreate}>
                Create template
              </Button>
            </>
          )}
          <Button size="small" disabled={importing} onClick={() => setPicking(true)}>
            Build from Files
          </Button>
          <Button size="small" onClick={onOpenClauses}>
            Clause Library
          </Button>
          <HelpTrigger title="Building a template from a document">
            <p>
              Templates work for all your customers. To create a document for one customer, type
              “make an estimate for …” in chat.
            </p>
            <p>
              Upload an existing estimate or document to rebuild its reusable sections and
              approximate appearance. PDF imports inspect available pages within the document
              model’s capacity; Word imports use available formatting. Review the draft, logo and
              pricebook mappings before activating it.
            </p>
            <p>
              Have a document already? Upload a PDF or Word file and Quorvin will build an editable
              template, matching its wording, structure and supported styling as closely as
              possible. No Creatives access needed. Review every page and price before use.
            </p>
          </HelpTrigger>
        </div>
      </Section>
      <ListStatusMessages
        loadState={list}
        actionRunner={action}
        count={templates?.length}
        empty={
          <ToolWelcome
            content={TEMPLATES_WELCOME}
            actions={[{ label: 'Choose a template', onClick: onCreate, disabled: importing }]}
            otherAction={<SelectFilesButton {...fileProps}>Use my document</SelectFilesButton>}
          />
        }
      >
        <List>
          {templates?.map((template) => (
            <Row
              key={template.id}
              data-qv-record={`document template ${template.id}`}
              startContent="file"
              title={
                <>
                  {template.name} {template.is_default && <Badge tone="accent">default</Badge>}
                </>
              }
              note={[
                getDocumentTypeLabel(template.doc_type),
                template.brand_name,
                template.block_count !== null &&
                  formatCountWithNoun(template.block_count, 'section'),
              ]
                .filter(Boolean)
                .join(' · ')}
              endContent={
                <Badge tone={template.status === 'active' ? 'success' : 'neutral'}>
                  {titleCaseKey(template.status)}
                </Badge>
              }
              onOpen={() => onOpen(template.id)}
            />
          ))}
        </List>
      </ListStatusMessages>
      <FileLibraryPicker
        isOpen={isPicking}
        title="Choose a PDF or Word template source"
        documentsOnly
        onClose={() => setPicking(false)}
        onSelect={(file) => {
          setPicking(false)
          importDocumentAsTemplate(file.id, fileDisplayTitle(file))
        }}
      />
    </div>
  )
}
