import { useEffect, useEffectEvent, useState } from 'react'
import { usePanelAdapter, useViewNavigation } from '../../../../kit/context/index.ts'
import { useActionRunner, useLoad } from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  HintText,
  IconButton,
  List,
  ListOrStatus,
  Row,
  Section,
  Skeleton,
  Spinner,
  ToolWelcome,
} from '../../../../kit/ui/index.ts'
import { createLatestRequestTracker } from '../../../../lib/requestSequence.ts'
import { formatMoney } from '../../../../lib/money.ts'
import { formatDate } from '../../../../lib/time.ts'
import type { TabProps } from '../../editor/tabs.ts'
import { loadDocument, loadGeneratedDocuments } from '../documents.ts'
import { DOCUMENTS_WELCOME } from '../intro.ts'
import type { GeneratedDocument, OpenDocument } from '../records.ts'
import { getDocumentStatusBadge, getDocumentTypeLabel } from '../vocabulary.ts'
import { DocumentEditor } from './DocumentEditor.tsx'

const MAX_DOCUMENTS = 100

/**
 * The "Contracts/Docs" tab of a company: the list of documents that were generated for customers,
 * and the editor for the open one.
 */
export default function DocumentsTab({ detail, tabTarget, clearTabTarget, openTab }: TabProps) {
  const { company, role } = detail
  const canSeeStaffDocuments = ['admin', 'super_admin', 'individual_pro'].includes(role)
  const openTemplates = ['admin', 'individual_pro'].includes(role)
    ? () => openTab('templates')
    : undefined
  const list = useLoad(
    ['company documents', company.id],
    (signal) =>
      loadGeneratedDocuments(
        company.id,
        MAX_DOCUMENTS,
        signal,
        'Could not load company documents.',
      ),
    { reloadOn: ['company_documents'] },
  )
  const action = useActionRunner()
  const documentView = useViewNavigation<OpenDocument | null>(null, 'Discard unsaved changes?')
  const openedDocument = documentView.view
  const [documentRequests] = useState(createLatestRequestTracker)

  /**
   * Whether the tab was opened for a certain document that is still loading. The list of documents
   * stays hidden until it has loaded.
   */
  const [isOpeningTabTarget, setOpeningTabTarget] = useState(Boolean(tabTarget.documentId))

  const openDocument = async (id: number) => {
    // If the user opens several documents quickly, only the last one is shown.
    const isLatestRequest = documentRequests.start()
    await action.run(`open ${id}`, async () => {
      try {
        const document = await loadDocument(company.id, id)
        if (isLatestRequest()) documentView.show(document)
      } catch (failure) {
        if (isLatestRequest()) throw failure
      } finally {
        // Already false if the user has opened the document from the list.
        setOpeningTabTarget(false)
      }
    })
  }
  const openRequestedDocument = useEffectEvent((id: number) => {
    void openDocument(id)
    clearTabTarget()
  })
  const { documentId } = tabTarget
  useEffect(() => {
    if (documentId) openRequestedDocument(documentId)
  }, [documentId])

  usePanelAdapter({
    view: openedDocument ? 'document_editor' : 'documents',
    selected: { company_id: company.id, document_id: openedDocument?.id ?? null },
    loading: list.loading,
  })

  if (openedDocument)
    return (
      <DocumentEditor
        key={openedDocument.id}
        companyId={company.id}
        initialDocument={openedDocument}
        onBack={() => documentView.leave(null)}
        onSaved={() => void list.reload()}
        onDeleted={() => {
          list.setData((rows) => rows.filter(({ id }) => id !== openedDocument.id))
          documentView.leave(null)
        }}
      />
    )
  if (isOpeningTabTarget) return <Skeleton />
  return (
    <div className="qv-company-documents">
      <div className="qv-company-bar" data-qv-panel-controls="">
        <h3>Contracts & Documents</h3>
        {openTemplates && (
          <Button size="small" onClick={openTemplates}>
            Document Templates
          </Button>
        )}
        <IconButton
          icon="refresh"
          label="Refresh"
          busy={list.refreshing && !list.loading}
          data-qv-panel-control="refresh"
          data-qv-shape-preserve=""
          onClick={() => void list.reload()}
        />
      </div>
      <Section
        title="Document visibility"
        icon="info"
        isCollapsedOnPhone
        hidesTitleFromAssistant
        className="qv-section-quiet"
      >
        <HintText>
          {canSeeStaffDocuments
            ? 'Documents created by you and staff members. Documents created by other admins remain private to them.'
            : 'Documents you created for this company.'}{' '}
          To create one, type “make an estimate for …” in chat.
        </HintText>
      </Section>
      <ListOrStatus
        loadState={list}
        actionRunner={action}
        count={list.data?.length}
        empty={
          <ToolWelcome
            content={DOCUMENTS_WELCOME}
            actions={openTemplates ? [{ label: 'Choose a template', onClick: openTemplates }] : []}
          />
        }
      >
        <List>
          {list.data?.map((document) => (
            <Row
              key={document.id}
              className="qv-company-document-row"
              data-qv-record={`document ${document.id}`}
              startContent="file"
              title={document.name}
              note={formatDocumentDetails(document, canSeeStaffDocuments)}
              endContent={
                <>
                  {action.isBusy(`open ${document.id}`) && <Spinner />}
                  <Badge pill tone={getDocumentStatusBadge(document.status).tone}>
                    {getDocumentStatusBadge(document.status).label}
                  </Badge>
                </>
              }
              onOpen={() => void openDocument(document.id)}
            />
          ))}
        </List>
      </ListOrStatus>
    </div>
  )
}

function formatDocumentDetails(document: GeneratedDocument, showsCreator: boolean): string {
  const { doc_type, doc_number, recipient_name, total_amount, created_at } = document
  return [
    getDocumentTypeLabel(doc_type),
    doc_number && `#${doc_number}`,
    recipient_name,
    total_amount !== null && formatMoney(total_amount),
    formatDate(created_at) || created_at,
    showsCreator && document.generated_by_name && `by ${document.generated_by_name}`,
  ]
    .filter(Boolean)
    .join(' · ')
}
