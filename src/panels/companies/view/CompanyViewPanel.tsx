import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoad, useRecord } from '../../../kit/data/index.ts'
import type { CompanyRef, PanelProps } from '../../../kit/panels/index.ts'
import { Button, EmptyState, PanelFrame, RecordStates } from '../../../kit/ui/index.ts'
import { findCompany, loadCompany, noCompanyIn, type NoCompany } from '../company.ts'
import type { GeneratedDocument } from '../documents/documents.ts'
import { CompanyProfile } from './CompanyProfile.tsx'
import '../companies.css'
import './view.css'

export interface CompanyViewPanelProps extends PanelProps {
  companyId: CompanyRef
  /** The user can manage the account's companies. */
  isAdmin: boolean
  onEdit: (companyId: number) => void
  /** Undefined if only the names of documents can be shown. */
  onDocuments?: (companyId: number, document?: GeneratedDocument) => void
  onCreate: () => void
}

/** Shows the profile of a company. */
export default function CompanyViewPanel(props: CompanyViewPanelProps) {
  const { companyId, isAdmin, onEdit, onDocuments, onCreate, ...frame } = props
  const isOwn = companyId === 'my'
  const own = useLoad(['own company'], findOwn, { when: isOwn, reloadOn: ['companies'] })
  const found = isOwn ? own.data : companyId
  const id = typeof found === 'number' ? found : 0
  // The editor uses the same cache key, so changes are visible as soon as the user returns from
  // there.
  const record = useRecord(['company', id], (signal) => loadCompany(id, signal), {
    when: id > 0,
    reloadOn: ['companies'],
  })
  usePanelAdapter({ view: 'detail', loading: own.loading || record.loading })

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
      {typeof found === 'string' ? (
        <NoCompanyYet mayCreate={isAdmin && found === 'no_internal_company'} onCreate={onCreate} />
      ) : (
        <RecordStates load={id > 0 ? record : { ...own, data: undefined }}>
          {(shown) => <CompanyProfile detail={shown} onDocuments={onDocuments} />}
        </RecordStates>
      )}
    </PanelFrame>
  )
}

/** Returns the id of the user's own company, or the reason why there is none. */
async function findOwn(signal: AbortSignal): Promise<number | NoCompany> {
  try {
    return await findCompany('my', signal)
  } catch (failure) {
    const missing = noCompanyIn(failure)
    if (missing) return missing
    throw failure
  }
}

interface NoCompanyYetProps {
  mayCreate: boolean
  onCreate: () => void
}

const NoCompanyYet = ({ mayCreate, onCreate }: NoCompanyYetProps) => (
  <EmptyState
    icon="building"
    title="No Company Assigned"
    text={
      mayCreate
        ? "Your account doesn't have an internal company yet. Create one to start tracking your business profile, services, and team."
        : "You haven't been associated with a company yet. Please contact your administrator to get connected."
    }
    action={
      mayCreate && (
        <Button tone="primary" onClick={onCreate}>
          + Create Internal Company
        </Button>
      )
    }
  />
)
