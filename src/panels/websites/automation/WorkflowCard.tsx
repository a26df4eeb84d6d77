import type { ReactNode } from 'react'
import {
  ActionError,
  Badge,
  Button,
  HelpTrigger,
  HintText,
  Notice,
  ProgressBar,
  Section,
} from '../../../kit/ui/index.ts'
import { formatUtcDateTime } from '../times/times.ts'
import {
  formatWorkflowSchedule,
  type CalendarAutomationStatus,
  type CalendarWorkflow,
  type ImportedEventFilter,
} from './automation.ts'
import { CalendarWorkflowSummary } from './CalendarWorkflowSummary.tsx'
import { getWorkflowKey, type RecordActions } from './useRecordActions.ts'
import { createWorkflowAction } from './workflowActions.ts'
import { PendingUpdatesOfPublishedEvents, WorkflowButtons } from './WorkflowButtons.tsx'

interface WorkflowCardProps {
  siteId: number | string
  workflow: CalendarWorkflow
  connections: CalendarAutomationStatus['connections']
  recordActions: RecordActions
  areSettingsOpen: boolean
  onToggleSettings: (isOn: boolean) => void
  /** Expands the list of imported events and filters it. */
  onShowEvents: (filter: ImportedEventFilter) => void
  /** The settings form, while it is open. */
  children: ReactNode
}

/** A workflow that watches one calendar, with the state of its events and its actions. */
export function WorkflowCard(props: WorkflowCardProps) {
  const {
    siteId,
    workflow,
    connections,
    recordActions,
    areSettingsOpen,
    onToggleSettings,
    onShowEvents,
  } = props
  const { label, enabled, policy, counts, last_error: lastError } = workflow
  const isCancelled = policy.cancelled_at !== ''
  const isRunning = workflow.processing || workflow.run_queued
  return (
    <section className="qv-automation-card qv-shape-container" aria-label={label}>
      <header>
        <h4>{label}</h4>
        {isCancelled ? (
          <Badge tone="error">Cancelled</Badge>
        ) : (
          <>
            <Badge tone={enabled ? 'success' : 'warning'}>{enabled ? 'Active' : 'Paused'}</Badge>
            <HintText as="span">
              {policy.approval_mode === 'auto' ? 'Automatic publishing' : 'Approval required'}
            </HintText>
          </>
        )}
      </header>
      {isCancelled ? (
        <CalendarWorkflowSummary
          workflow={workflow}
          connections={connections}
          disabled={recordActions.isBusy}
          onRestart={() =>
            void recordActions.runAndShowError(createWorkflowAction(siteId, workflow, 'resume'))
          }
        />
      ) : (
        <WorkflowSchedule workflow={workflow} />
      )}
      {isRunning && enabled && !lastError && <WorkflowProgress workflow={workflow} />}
      {lastError && <Notice tone="error">{lastError}</Notice>}
      <WorkflowButtons
        siteId={siteId}
        workflow={workflow}
        recordActions={recordActions}
        areSettingsOpen={areSettingsOpen}
        onToggleSettings={onToggleSettings}
        onShowPendingEvents={() => onShowEvents('pending')}
      />
      <ActionError>{recordActions.getError(getWorkflowKey(workflow))}</ActionError>
      {!isCancelled && Object.values(counts).some((count) => count > 0) && (
        <Section title="Import history" className="qv-section-quiet" hidesTitleFromAssistant>
          <HintText>
            {Object.entries(counts)
              .map(([state, count]) => `${count} ${state}`)
              .join(' · ')}
          </HintText>
          <Button size="small" tone="quiet" onClick={() => onShowEvents('all')}>
            View saved imports
          </Button>
        </Section>
      )}
      {workflow.published_updates_pending > 0 && (
        <PendingUpdatesOfPublishedEvents
          siteId={siteId}
          workflow={workflow}
          recordActions={recordActions}
        />
      )}
      {props.children}
    </section>
  )
}

const WorkflowSchedule = ({ workflow }: { workflow: CalendarWorkflow }) => (
  <HintText>
    {formatWorkflowSchedule(workflow)}
    {workflow.last_checked_at &&
      ` · Last checked ${formatUtcDateTime(workflow.last_checked_at, workflow.timezone)}`}
  </HintText>
)

function WorkflowProgress({ workflow }: { workflow: CalendarWorkflow }) {
  const { processing, pending_count: pending, counts } = workflow
  const countEventsInStates = (...states: string[]) =>
    states.reduce((sum, state) => sum + (counts[state] ?? 0), 0)
  return (
    <div className="qv-automation-running" role="status">
      <span>
        {processing ? 'Processing your calendar batch' : 'Waiting for the background worker'}{' '}
        <HelpTrigger variant="assistant-help" title="Background processing">
          You can close this panel; the queue will keep running in batches. If one event fails, the
          rest continue unless there’s a problem with the connection.
        </HelpTrigger>
      </span>
      <ProgressBar label="Calendar batch in progress" value={null} />
      <HintText>
        {countEventsInStates('published')} published · {countEventsInStates('review')} ready for
        review · {countEventsInStates('failed', 'uncertain', 'missing')} need attention ·{' '}
        {pending ?? countEventsInStates('queued')} waiting or in progress
      </HintText>
    </div>
  )
}
