import { truncateWithEllipsis } from '../../../lib/text.ts'
import { CrmOwnershipLines } from '../CrmOwnershipLines.tsx'
import { CRM_NAMES } from '../crmOwnership.ts'
import { formatKeyAsLabel, type TrackedLead } from '../tracked.ts'

export const StageBadge = ({ stage }: TrackedLead) => (
  <span className="qv-lead-stage" data-stage={stage}>
    {truncateWithEllipsis(formatKeyAsLabel(stage || 'new'), 40)}
  </span>
)

export const getLeadSourceLabel = ({ source }: TrackedLead) =>
  CRM_NAMES.get(source) ?? formatKeyAsLabel(source || 'manual')

/** Returns whether another system has confirmed that it contains this lead. */
export const isLinkedToCrm = ({ sources }: TrackedLead) =>
  sources.some(({ verified_at }) => verified_at)

interface AssignmentProps {
  lead: TrackedLead
  hasTeam: boolean
}

/** Shows who the lead is assigned to, here and in other systems. */
export const LeadAssignment = ({ lead, hasTeam }: AssignmentProps) => (
  <div className="qv-lead-assignment">
    {hasTeam && (
      <p className="qv-lead-assigned">
        Quorvin assignment: {lead.assigned_to_name || 'Not assigned'} · Added by:{' '}
        {lead.added_by_name || 'Unknown'}
      </p>
    )}
    <CrmOwnershipLines sources={lead.sources} />
  </div>
)
