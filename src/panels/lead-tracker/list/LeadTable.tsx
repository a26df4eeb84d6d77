import { useCallback } from 'react'
import type { Selection } from '../../../kit/data/index.ts'
import { Button, Table, type Column } from '../../../kit/ui/index.ts'
import {
  formatCloseDate,
  getDetailsMissingInTitle,
  formatFollowUpTime,
  leadDisplayTitle,
  canEditLead,
  formatDealValue,
  type TrackedLead,
} from '../tracked.ts'
import { LeadAssignment, isLinkedToCrm, getLeadSourceLabel, StageBadge } from './leadParts.tsx'

export interface LeadsProps {
  leads: readonly TrackedLead[]
  selection: Selection<number>
  /** Whether several people share the lead tracker. */
  hasTeam: boolean
  /**
   * Opens a lead. Pass the same function on every render, so that the memoized table rows don't
   * re-render.
   */
  onOpen: (id: number) => void
}

/** Displays leads as a table, on wide screens. */
export function LeadTable({ leads, selection, hasTeam, onOpen }: LeadsProps) {
  const openLead = useCallback(({ id }: TrackedLead) => onOpen(id), [onOpen])
  const renderActions = useCallback(
    (lead: TrackedLead) => {
      const actionLabel = canEditLead(lead) ? 'Edit' : 'View'
      return (
        <Button
          size="small"
          aria-label={`${actionLabel} ${leadDisplayTitle(lead)}`}
          onClick={() => onOpen(lead.id)}
        >
          {actionLabel}
        </Button>
      )
    },
    [onOpen],
  )
  return (
    <Table
      label="Leads with pipeline stage, next action, follow-up date and edit controls"
      entries={leads}
      columns={hasTeam ? TEAM_COLUMNS : PERSONAL_COLUMNS}
      getName={leadDisplayTitle}
      selection={selection}
      onOpen={openLead}
      actions={renderActions}
    />
  )
}

const getLeadColumns = (hasTeam: boolean): Column<TrackedLead>[] => [
  {
    name: 'Lead',
    cell: (lead) => <b>{leadDisplayTitle(lead)}</b>,
    note(lead) {
      const { nameAndCompany, email } = getDetailsMissingInTitle(lead)
      return (
        <div className="qv-lead-lines">
          <p>
            {[...nameAndCompany, email].filter(Boolean).join(' · ') || 'Contact details not added'}
          </p>
          <p className="qv-lead-source">
            {getLeadSourceLabel(lead)}
            {isLinkedToCrm(lead) && ' · CRM linked'}
          </p>
          <LeadAssignment lead={lead} hasTeam={hasTeam} />
        </div>
      )
    },
  },
  {
    name: 'Stage',
    cell: (lead) => (
      <div className="qv-lead-lines qv-lead-state">
        <StageBadge {...lead} />
        <p className={lead.deal_value === '' ? undefined : 'qv-lead-value'}>
          {formatDealValue(lead)}
        </p>
        <p>{formatCloseDate(lead)}</p>
      </div>
    ),
  },
  {
    name: 'Next step / follow-up',
    cell: ({ next_action, follow_up_at }) => (
      <div className="qv-lead-lines">
        {next_action ? <p className="qv-lead-next">{next_action}</p> : <p>No next action set</p>}
        <p>{formatFollowUpTime(follow_up_at)}</p>
      </div>
    ),
  },
]

const TEAM_COLUMNS = getLeadColumns(true)
const PERSONAL_COLUMNS = getLeadColumns(false)
