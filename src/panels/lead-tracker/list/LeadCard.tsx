import { memo } from 'react'
import { Card, Cards, IconButton } from '../../../kit/ui/index.ts'
import {
  formatCloseDate,
  getDetailsMissingInTitle,
  formatFollowUpTime,
  leadDisplayTitle,
  canEditLead,
  formatDealValue,
  type TrackedLead,
} from '../tracked.ts'
import type { LeadsProps } from './LeadTable.tsx'
import { LeadAssignment, getLeadSourceLabel, StageBadge } from './leadParts.tsx'

/** Displays leads as cards, on phones and in the pipeline. */
export const LeadCards = ({ leads, selection, hasTeam, onOpen }: LeadsProps) => (
  <Cards size="wide">
    {leads.map((lead) => (
      <LeadCard
        key={lead.id}
        lead={lead}
        hasTeam={hasTeam}
        isSelected={selection.has(lead.id)}
        canSelect={!selection.disabled}
        onToggle={selection.toggle}
        onOpen={onOpen}
      />
    ))}
  </Cards>
)

interface LeadCardProps {
  lead: TrackedLead
  hasTeam: boolean
  isSelected: boolean
  canSelect: boolean
  onToggle: (id: number) => void
  onOpen: (id: number) => void
}

const LeadCard = memo(function LeadCard(props: LeadCardProps) {
  const { lead, hasTeam, isSelected, canSelect, onToggle, onOpen } = props
  const title = leadDisplayTitle(lead)
  const { nameAndCompany, email } = getDetailsMissingInTitle(lead)
  const canEdit = canEditLead(lead)
  return (
    <Card
      className="qv-lead-card"
      selected={isSelected}
      startContent={
        <input
          type="checkbox"
          aria-label={`Select ${title}`}
          checked={isSelected}
          disabled={!canSelect}
          onChange={() => onToggle(lead.id)}
        />
      }
      title={title}
      note={nameAndCompany.join(' · ') || email || 'Contact details not added'}
      endContent={
        <IconButton
          icon={canEdit ? 'edit' : 'view'}
          label={`${canEdit ? 'Edit' : 'View'} ${title}`}
          onClick={() => onOpen(lead.id)}
        />
      }
      onOpen={() => onOpen(lead.id)}
    >
      <p>
        <StageBadge {...lead} /> · {getLeadSourceLabel(lead)}
      </p>
      <LeadAssignment lead={lead} hasTeam={hasTeam} />
      <p>
        {formatDealValue(lead)} · {formatCloseDate(lead)}
      </p>
      <p className="qv-lead-next">{lead.next_action || lead.requirement || 'No next action set'}</p>
      <p>Follow-up: {formatFollowUpTime(lead.follow_up_at)}</p>
    </Card>
  )
})
