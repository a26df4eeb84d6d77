/*
 * Lists proposed changes and lets the user review them in the chat or, if permitted, approve them
 * directly. The listed finance items are only used to describe what a proposal is about. Approving
 * hands the proposal and its description to the parent, which carries out the action and reports
 * through `isBusy` whether it is still running.
 */
import { Button, List, Row, Section } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { getProposalSubject } from '../format.ts'
import type { FinanceApproval, FinanceItem } from '../finance.ts'
import { getApprovalPreviewPrompt } from '../prompts.ts'

interface PendingApprovalsProps {
  approvals: readonly FinanceApproval[]
  /** All listed items. A proposed change can refer to one of them. */
  items: readonly FinanceItem[]
  /**
   * Not sufficient by itself: the proposal must also have `can_approve_in_panel`. If either is
   * false, only "Review in chat" is displayed.
   */
  canManageConnections: boolean
  isBusy: (name: string) => boolean
  onAsk: (text: string) => void
  onApprove: (approval: FinanceApproval, subject: string) => void
}

/** Changes that the assistant has proposed. They are only made once the user approves them. */
export function PendingApprovals(props: PendingApprovalsProps) {
  const { approvals, items, canManageConnections, isBusy, onAsk, onApprove } = props
  if (approvals.length === 0) return null
  return (
    <div data-qv-group="">
      <Section title="Awaiting approval" collapsible="never" hidesTitleFromAssistant>
        <List>
          {approvals.map((approval) => {
            // Computed once, so the title of the row and the subject passed to `onApprove` are the
            // same text. If no listed item matches the proposal, it is the name of the capability.
            const subject = getProposalSubject(approval, items)
            return (
              <ApprovalRow
                key={approval.pending_uuid}
                approval={approval}
                subject={subject}
                canApprove={canManageConnections && approval.can_approve_in_panel}
                busy={isBusy(approval.pending_uuid)}
                onReview={() => onAsk(getApprovalPreviewPrompt(approval))}
                onApprove={() => onApprove(approval, subject)}
              />
            )
          })}
        </List>
      </Section>
    </div>
  )
}

interface ApprovalRowProps {
  approval: FinanceApproval
  subject: string
  canApprove: boolean
  busy: boolean
  onReview: () => void
  onApprove: () => void
}

function ApprovalRow(props: ApprovalRowProps) {
  const { approval, subject, canApprove, busy, onReview, onApprove } = props
  // A proposal without a `resource_id` leaves an empty entry here, which is filtered out before
  // the details are joined.
  const details = [
    titleCaseKey(approval.capability),
    titleCaseKey(approval.provider),
    approval.resource_id && `Resource: ${approval.resource_id}`,
  ]
  return (
    <Row
      title={subject}
      note={details.filter(Boolean).join(' · ')}
      below={
        <div className="qv-finance-actions" role="group" aria-label={subject}>
          {canApprove && (
            <Button size="small" tone="primary" busy={busy} hidesRow onClick={onApprove}>
              Approve exact proposal
            </Button>
          )}
          <Button size="small" onClick={onReview}>
            Review in chat
          </Button>
        </div>
      }
    />
  )
}
