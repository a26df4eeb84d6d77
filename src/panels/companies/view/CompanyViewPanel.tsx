import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoad, useLoadRecord } from '../../../kit/data/index.ts'
import type { CompanyRef, PanelProps } from '../../../kit/panels/index.ts'
import { Button, EmptyState, PanelFrame, RecordOrStatus } from '../../../kit/ui/index.ts'
import {
  resolveCompanyId,
  loadCompany,
  getNoCompanyReason,
  type NoCompanyReason,
} from '../companyRequests.ts'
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
  const { company, noCompanyReason } = useViewedCompany(companyId)
  usePanelAdapter({ view: 'detail', loading: company.loading })

  const detail = company.data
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
      {noCompanyReason !== null ? (
        <NoCompanyYet
          canCreate={isAdmin && noCompanyReason === 'no_internal_company'}
          onCreate={onCreate}
        />
      ) : (
        <RecordOrStatus loadState={company}>
          {(loadedDetail) => (
            <CompanyProfile detail={loadedDetail} onOpenDocuments={onOpenDocuments} />
          )}
        </RecordOrStatus>
      )}
    </PanelFrame>
  )
}

/** Loads a company. If the user has no company of their own, returns the reason. */
function useViewedCompany(companyId: CompanyRef) {
  const isOwn = companyId === 'my'
  const ownCompany = useLoad(['own company'], findOwnCompany, {
    enabled: isOwn,
    reloadOn: ['companies'],
  })
  /** 0 if the user has no company, or until its id has loaded. */
  const id = isOwn ? (ownCompany.data?.id ?? 0) : companyId
  // Use the same cache key as the company editor, so that changes are visible as soon as the user
  // returns from there.
  const company = useLoadRecord(['company', id], (signal) => loadCompany(id, signal), {
    enabled: id > 0,
    reloadOn: ['companies'],
  })
  return {
    // Without the id, show the state of the request for it.
    company: id > 0 ? company : { ...ownCompany, data: undefined },
    noCompanyReason: isOwn ? (ownCompany.data?.noCompanyReason ?? null) : null,
  }
}

interface OwnCompany {
  /** 0 if there is no company. */
  id: number
  noCompanyReason: NoCompanyReason | null
}

/** Returns the id of the user's own company, or the reason why there is none. */
async function findOwnCompany(signal: AbortSignal): Promise<OwnCompany> {
  try {
    return { id: await resolveCompanyId('my', signal), noCompanyReason: null }
  } catch (failure) {
    const noCompanyReason = getNoCompanyReason(failure)
    if (noCompanyReason) return { id: 0, noCompanyReason }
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
