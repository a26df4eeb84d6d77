import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoad, useLoadRecord } from '../../../kit/data/index.ts'
import type { CompanyRef, PanelProps } from '../../../kit/panels/index.ts'
import { Button, EmptyState, PanelFrame, RecordStates } from '../../../kit/ui/index.ts'
import {
  resolveCompanyId,
  loadCompany,
  getNoCompanyReason,
  type NoCompanyReason,
} from '../company.ts'
import type { GeneratedDocument } from '../documents/documents.ts'
import { CompanyProfile } from './CompanyProfile.tsx'
import '../companies.css'
import './view.css'

export interface CompanyViewPanelProps extends PanelProps {
  companyId: CompanyRef
  /** Whether the user can manage the account's companies. */
  isAdmin: boolean
  onEdit: (companyId: number) => void
  /** Opens the company's documents, or one of them. Without it, the documents have no links. */
  onOpenDocuments?: (companyId: number, document?: GeneratedDocument) => void
  onCreate: () => void
}

/** Shows the profile of a company. */
export default function CompanyViewPanel(props: CompanyViewPanelProps) {
  const { companyId, isAdmin, onEdit, onOpenDocuments, onCreate, ...frame } = props
  const isOwn = companyId === 'my'
  const ownCompany = useLoad(['own company'], findOwnCompanyId, {
    enabled: isOwn,
    reloadOn: ['companies'],
  })
  const companyOrReason = isOwn ? ownCompany.data : companyId
  const id = typeof companyOrReason === 'number' ? companyOrReason : 0
  // Use the same cache key as the company editor, so that changes are visible as soon as the user
  // returns from there.
  const record = useLoadRecord(['company', id], (signal) => loadCompany(id, signal), {
    enabled: id > 0,
    reloadOn: ['companies'],
  })
  usePanelAdapter({ view: 'detail', loading: ownCompany.loading || record.loading })

  const detail = record.data
  const { company_name, type, industry } = detail?.company ?? {}
  return (
    <PanelFrame
      {...frame}
      icon="building"
      label="Company"
      title={company_name || 'Company'}
      note={detail && [type, industry].filter(Boolean).join(' • ')}
      noteLabel="Panel details"
      actions={
        detail?.can_edit && (
          <Button size="small" icon="edit" onClick={() => onEdit(detail.company.id)}>
            Edit
          </Button>
        )
      }
    >
      {typeof companyOrReason === 'string' ? (
        <NoCompanyYet
          canCreate={isAdmin && companyOrReason === 'no_internal_company'}
          onCreate={onCreate}
        />
      ) : (
        <RecordStates loadState={id > 0 ? record : { ...ownCompany, data: undefined }}>
          {(shown) => <CompanyProfile detail={shown} onOpenDocuments={onOpenDocuments} />}
        </RecordStates>
      )}
    </PanelFrame>
  )
}

/** Returns the id of the user's own company, or the reason why there is none. */
async function findOwnCompanyId(signal: AbortSignal): Promise<number | NoCompanyReason> {
  try {
    return await resolveCompanyId('my', signal)
  } catch (failure) {
    const reason = getNoCompanyReason(failure)
    if (reason) return reason
    throw failure
  }
}

interface NoCompanyYetProps {
  canCreate: boolean
  onCreate: () => void
}

const NoCompanyYet = ({ canCreate, onCreate }: NoCompanyYetProps) => (
  <EmptyState
    icon="building"
    title="No Company Assigned"
    text={
      canCreate
        ? "Your account doesn't have an internal company yet. Create one to start tracking your business profile, services, and team."
        : "You haven't been associated with a company yet. Please contact your administrator to get connected."
    }
    action={
      canCreate && (
        <Button tone="primary" onClick={onCreate}>
          + Create Internal Company
        </Button>
      )
    }
  />
)
