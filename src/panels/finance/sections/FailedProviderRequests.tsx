/*
 * Shows failed reads from providers as one row for each group, with the reason, any advice on how
 * to fix it, and the individual reads. The outer component binds the callbacks to a group, so the
 * row itself can call them without arguments. Asking sends a prompt with the ID of the group, and
 * resolving passes the whole group to the parent.
 */
import { Button, List, Row, Section, SupportCallout } from '../../../kit/ui/index.ts'
import { formatCountWithNoun, titleCaseKey } from '../../../lib/text.ts'
import { formatObservedAt } from '../format.ts'
import type { FailedRequestGroup } from '../finance.ts'
import { getFailedRequestsExplanationPrompt } from '../prompts.ts'

interface FailedProviderRequestsProps {
  groups: readonly FailedRequestGroup[]
  timeZone: string
  /**
   * Is called with the `group_id`, so the busy state belongs to a group and not to one of its
   * reads.
   */
  isBusy: (name: string) => boolean
  onAsk: (text: string) => void
  /**
   * Resolves the group as a whole. The reads in it have no button of their own.
   */
  onResolve: (group: FailedRequestGroup) => void
}

/** Requests to finance providers that have failed, grouped by reason. */
export function FailedProviderRequests(props: FailedProviderRequestsProps) {
  const { groups, timeZone, isBusy, onAsk, onResolve } = props
  if (groups.length === 0) return null
  return (
    <div data-qv-group="">
      <Section title="Provider reads needing attention" collapsible="never" hidesTitleFromAssistant>
        <List>
          {groups.map((group) => (
            <FailedRequestsRow
              key={group.group_id}
              group={group}
              timeZone={timeZone}
              busy={isBusy(group.group_id)}
              onAsk={() => onAsk(getFailedRequestsExplanationPrompt(group))}
              onResolve={() => onResolve(group)}
            />
          ))}
        </List>
      </Section>
    </div>
  )
}

interface FailedRequestsRowProps {
  group: FailedRequestGroup
  timeZone: string
  busy: boolean
  onAsk: () => void
  onResolve: () => void
}

function FailedRequestsRow({ group, timeZone, busy, onAsk, onResolve }: FailedRequestsRowProps) {
  const { members } = group
  // Empty if there is no time to show. The separator before it is then left out too.
  const observed = formatObservedAt(group.observed_at, timeZone)
  // Reads are listed by intent and status. Only a "finance." at the start of the intent is
  // removed, so "finance.invoice.read" is displayed as "invoice.read". The advice, along with the
  // support callout, only appears if the group has a remediation.
  return (
    <Row
      title={group.title}
      note={
        <>
          {titleCaseKey(group.provider)}
          {observed && ` · ${observed}`}
          {group.reason && <span className="qv-finance-reason">{group.reason}</span>}
        </>
      }
      below={
        <>
          {group.remediation && (
            <div className="qv-finance-remedy qv-shape-container">
              <strong>How to fix</strong>
              <p>{group.remediation}</p>
              <SupportCallout />
            </div>
          )}
          <Section
            title={formatCountWithNoun(members.length, 'member read')}
            hidesTitleFromAssistant
            className="qv-section-quiet"
          >
            <ul>
              {members.map((member) => (
                <li key={member.item_uuid}>
                  {member.intent.replace(/^finance\./, '')} · {titleCaseKey(member.status)}
                </li>
              ))}
            </ul>
          </Section>
          <div className="qv-finance-actions" role="group" aria-label={group.title}>
            <Button size="small" onClick={onAsk}>
              Ask Quorvin
            </Button>
            <Button size="small" tone="quiet" busy={busy} hidesRow onClick={onResolve}>
              Mark resolved
            </Button>
          </div>
        </>
      }
    />
  )
}
