import { usePanelAdapter } from '../../../kit/context/index.ts'
import { usePagedList } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Badge,
  HintText,
  ListOrStatus,
  Pagination,
  PanelFrame,
  PlainList,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { loadWorkflowLogs, type WorkflowLog } from '../workflows.ts'
import { WorkflowLogStatusBadge } from './WorkflowLogStatusBadge.tsx'
import '../workflows.css'

interface WorkflowLogsPanelProps extends PanelProps {
  workflowId: number | null
  workflowName: string | null
}

/** The logs of a workflow, one for each run. */
export default function WorkflowLogsPanel(props: WorkflowLogsPanelProps) {
  const { workflowId, workflowName, ...frame } = props
  const logs = usePagedList(
    ['workflow logs', workflowId],
    (page, signal) => loadWorkflowLogs(workflowId ?? 0, page, signal),
    { enabled: workflowId !== null, reloadOnPageReturn: true },
  )
  const { workflow, pagination } = logs.data?.lastResponse ?? {}
  usePanelAdapter({
    view: 'workflow:logs',
    selected: { workflow_id: workflowId },
    filters: { page: logs.page },
    loading: logs.loading,
  })
  return (
    <PanelFrame
      {...frame}
      toolGroup="automation"
      icon="file"
      title={`${workflow?.name || workflowName || 'Workflow'} — Logs`}
      note={
        pagination ? formatCountWithNoun(pagination.total, 'total execution') : 'Execution history'
      }
      noteLabel="Workflow execution totals"
      closeLabel="Close"
      scrollKey={`page ${logs.page}`}
    >
      {workflowId !== null && (
        <ListOrStatus
          loadState={logs}
          count={logs.items.length}
          empty={{ icon: 'file', title: 'No logs yet for this workflow' }}
        >
          <PlainList>
            {logs.items.map((log) => (
              <WorkflowLogDetails key={log.id} log={log} />
            ))}
          </PlainList>
          {pagination && pagination.total_pages > 1 && (
            <Pagination
              label="Executions"
              page={pagination.page}
              pages={pagination.total_pages}
              buttonTexts={['← Prev', 'Next →']}
              disabled={logs.loadingMore}
              onChange={logs.goTo}
            />
          )}
        </ListOrStatus>
      )}
    </PanelFrame>
  )
}

function WorkflowLogDetails({ log }: { log: WorkflowLog }) {
  const { lead_created_id: lead, email_sent: hasSent, calendar_event_id: event } = log
  return (
    <li className="qv-workflow-log">
      <header>
        <WorkflowLogStatusBadge status={log.status} />
        <b>{log.from_name || log.from || 'Unknown'}</b>
        {log.from && <HintText as="span">&lt;{log.from}&gt;</HintText>}
        <time>{formatDateTime(log.started_at, { ifNoZone: 'local' }) || log.started_at}</time>
      </header>
      {log.subject && (
        <p>
          <b>Subject:</b> {log.subject}
        </p>
      )}
      {log.steps.length > 0 && (
        <p className="qv-workflow-steps">
          <b>Steps</b>
          {log.steps.map(({ step, success }, index) => (
            // oxlint-disable-next-line react/no-array-index-key
            <Badge key={`${step} ${index}`} tone={success ? 'success' : 'error'}>
              {success ? '✓' : '✗'} {step}
            </Badge>
          ))}
        </p>
      )}
      {(lead || hasSent || event) && (
        <p className="qv-workflow-results">
          {lead && (
            <span>
              <UiIcon name="chart" /> Lead: {lead}
            </span>
          )}
          {hasSent && (
            <span>
              <UiIcon name="mail" /> Email sent
            </span>
          )}
          {event && (
            <span>
              <UiIcon name="calendar" /> Event: {event}
            </span>
          )}
        </p>
      )}
      {log.error_message && (
        <p className="qv-workflow-error" data-panel-private="">
          {log.error_message}
        </p>
      )}
      {log.duration_sec !== null && <HintText>Duration: {log.duration_sec}s</HintText>}
    </li>
  )
}
