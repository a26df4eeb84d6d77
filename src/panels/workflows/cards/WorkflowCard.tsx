import { useActionRunner, useRunWithAlertAfterLeaving } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Chips,
  HintText,
  List,
  ActionError,
  Row,
  StatisticCard,
  StatisticCards,
  ToggleRow,
} from '../../../kit/ui/index.ts'
import { formatCount, formatCountWithNoun } from '../../../lib/text.ts'
import { parseTimeFromService, formatTimeAgo } from '../../../lib/time.ts'
import { getWorkflowStepsWithSuggestions } from '../workflowSteps.ts'
import { WorkflowLogStatusBadge } from '../logs/WorkflowLogStatusBadge.tsx'
import { SubscriberSummary } from '../subscribers/SubscriberSummary.tsx'
import type { Destinations, ServiceKey, Workflow, WorkflowLog } from '../workflows.ts'
import { WorkflowStepStrip } from './WorkflowStepStrip.tsx'
import { WorkflowCardFrame } from './WorkflowCardFrame.tsx'

interface WorkflowCardProps {
  workflow: Workflow
  destinations: Destinations
  onChooseDestination: (service: ServiceKey) => void
  onToggle: (isOn: boolean) => Promise<void>
  onEditSubscribers: () => void
  onOpenLogs: () => void
}

const ICONS: Record<string, string> = { 'meeting-request': 'calendar', 'tech-support': 'ticketing' }

/** A workflow that is triggered by emails. */
export function WorkflowCard(props: WorkflowCardProps) {
  const { workflow, destinations, onChooseDestination, onToggle, onEditSubscribers, onOpenLogs } =
    props
  const {
    slug,
    name,
    is_active: isActive,
    trigger_config: trigger,
    eligible_recipients: eligibleCount,
    stats,
    recent_logs: logs,
  } = workflow
  const action = useActionRunner()
  const runWithAlert = useRunWithAlertAfterLeaving()
  const toggleWorkflow = (isOn: boolean) =>
    void action.run('switch', () => runWithAlert(name, () => onToggle(isOn)))
  return (
    <WorkflowCardFrame
      icon={ICONS[slug] ?? 'mail'}
      title={name}
      description={workflow.description}
      end={
        <ToggleRow
          className="qv-process-switch"
          label={isActive ? 'ACTIVE' : 'INACTIVE'}
          aria-label={name}
          value={isActive}
          disabled={action.busy}
          onChange={toggleWorkflow}
        />
      }
      error={<ActionError>{action.error}</ActionError>}
    >
      <WorkflowStepStrip
        trigger={{ icon: 'mail', label: 'Email Received' }}
        steps={getWorkflowStepsWithSuggestions(workflow, destinations)}
        destinations={destinations}
        onChooseDestination={onChooseDestination}
      />
      <div className="qv-process-trigger">
        <p>
          <b>Trigger:</b>{' '}
          {slug === 'catch-all'
            ? 'Other inquiries not matched by an enabled specific workflow.'
            : 'Email subject or body includes:'}
        </p>
        {slug !== 'catch-all' && (
          <Chips>
            {trigger.subject_contains.map((words) => (
              <Badge key={words}>{words}</Badge>
            ))}
          </Chips>
        )}
        <p>
          <b>Inbox:</b> {trigger.inbox || 'Intake address not configured'}
        </p>
      </div>
      {eligibleCount !== null && (
        <HintText>
          {formatCountWithNoun(eligibleCount, 'eligible recipient')}.{' '}
          {eligibleCount === 0 &&
            'Add subscribers below and check their Profile preferences before enabling.'}
        </HintText>
      )}
      <SubscriberSummary subscribers={workflow.subscribers} onEdit={onEditSubscribers} />
      <StatisticCards className="qv-process-figures">
        <CountStat label="Runs (7d)" value={stats.total_runs} />
        <CountStat label="Completed" value={stats.completed} tone="success" />
        <CountStat label="Failed" value={stats.failed} tone="error" />
        <CountStat label="Leads" value={stats.leads_created} tone="info" />
        <CountStat label="Emails" value={stats.emails_sent} tone="accent" />
      </StatisticCards>
      {logs.length === 0 ? (
        <HintText>No activity yet. Toggle workflow to active and send a test email.</HintText>
      ) : (
        <>
          <b>Recent Activity</b>
          <List>
            {logs.map((log) => (
              <WorkflowLogRow key={log.id} log={log} />
            ))}
          </List>
          <Button tone="quiet" size="small" onClick={onOpenLogs}>
            View All Logs →
          </Button>
        </>
      )}
    </WorkflowCardFrame>
  )
}

type CountStatProps = Pick<Parameters<typeof StatisticCard>[0], 'label' | 'tone'> & {
  value: number | null
}

/** A statistic that shows a count, or "Unavailable" if the service couldn't determine it. */
export const CountStat = ({ value, ...stat }: CountStatProps) => (
  <StatisticCard {...stat} value={value === null ? 'Unavailable' : formatCount(value)} />
)

function WorkflowLogRow({ log }: { log: WorkflowLog }) {
  const started = parseTimeFromService(log.started_at, { ifNoZone: 'local' })
  return (
    <Row
      startContent={<WorkflowLogStatusBadge status={log.status} />}
      title={log.from_name || log.from || 'Unknown'}
      note={log.notification_only ? 'Subscriber notification' : log.crm_summary}
      endContent={started ? formatTimeAgo(started) : log.started_at}
    />
  )
}
