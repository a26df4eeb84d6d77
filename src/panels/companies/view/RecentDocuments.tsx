import { useLoad } from '../../../kit/data/index.ts'
import { Badge, Button, HintText, List, ListOrStatus, Row, Section } from '../../../kit/ui/index.ts'
import { formatDate } from '../../../lib/time.ts'
import { loadGeneratedDocuments, type GeneratedDocument } from '../documents/documents.ts'
import { getDocumentStatusBadge, getDocumentTypeLabel } from '../documents/vocabulary.ts'

export interface RecentDocumentsProps {
  companyId: number
  /** The user's role in this company. */
  role: string
  /** Opens the company's documents, or one of them. */
  onOpenDocuments?: ((companyId: number, document?: GeneratedDocument) => void) | undefined
}

const MAX_DOCUMENTS = 5

/** Lists the latest documents that the company has generated for customers. */
export function RecentDocuments({ companyId, role, onOpenDocuments }: RecentDocumentsProps) {
  const list = useLoad(
    ['recent documents', companyId],
    (signal) => loadGeneratedDocuments(companyId, MAX_DOCUMENTS, signal),
    { reloadOn: ['company_documents'] },
  )
  return (
    <Section title="Contracts & Documents" collapsible="phone">
      <div className="qv-company-bar">
        <HintText>
          {role === 'staff'
            ? 'Your most recent company documents'
            : 'Recent documents from you and staff'}
        </HintText>
        {onOpenDocuments && (
          <Button tone="quiet" size="small" onClick={() => onOpenDocuments(companyId)}>
            See more →
          </Button>
        )}
      </div>
      <ListOrStatus
        loadState={list}
        count={list.data?.length}
        empty={<HintText>No documents yet.</HintText>}
      >
        <List>
          {list.data?.map((document) => (
            <Row
              key={document.id}
              title={document.name}
              note={formatDocumentDetails(document, role !== 'staff')}
              endContent={<Badge pill>{getDocumentStatusBadge(document.status).label}</Badge>}
              onOpen={onOpenDocuments && (() => onOpenDocuments(companyId, document))}
            />
          ))}
        </List>
      </ListOrStatus>
    </Section>
  )
}

/**
 * Returns the details that the list shows for a document, such as "Estimate · Dec 13 · Maya
 * Lindqvist".
 */
function formatDocumentDetails(document: GeneratedDocument, showsCreator: boolean): string {
  const { doc_type, created_at, generated_by_name } = document
  return [
    getDocumentTypeLabel(doc_type),
    formatDate(created_at, { year: false }),
    showsCreator && generated_by_name,
  ]
    .filter(Boolean)
    .join(' · ')
}
