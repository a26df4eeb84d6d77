import type { ReactNode } from 'react'
import {
  AuthImage,
  Badge,
  Button,
  InlineConfirmation,
  DetailList,
  HelpTrigger,
  HintText,
  Notice,
  ProgressBar,
  ActionError,
  Section,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { readImageOptions } from '../../../publishing/index.ts'
import { formatScheduleTime, formatUtcDateTime, resolveDisplayZone } from '../times/times.ts'
import {
  applyWorkflowAction,
  getSentPolicy,
  type CalendarAutomationStatus,
  type CalendarWorkflow,
  type ImportedEventFilter,
  type WorkflowAction,
} from './automation.ts'
import type { RunAndReload, RunRecordAction } from './CalendarAutomation.tsx'

interface WorkflowCardProps {
  siteId: number | string
  workflow: CalendarWorkflow
  connections: CalendarAutomationStatus['connections']
  isBusy: boolean
  /** Why the last action on this workflow failed. */
  error: string | null
  isEdited: boolean
  runRecordAction: RunRecordAction
  runAndReload: RunAndReload
  onEdit: (isOn: boolean) => void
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
    isBusy,
    isEdited,
    runRecordAction,
    runAndReload,
    onEdit,
    onShowEvents,
    children,
  } = props
  const { id, label, enabled, policy, timezone, counts, last_error: lastError } = workflow
  const isCancelled = policy.cancelled_at !== ''
  const isRunning = workflow.processing || workflow.run_queued
  const runWorkflowAction = (action: WorkflowAction, message: string) =>
    runRecordAction(`workflow ${id}`, action, label, message, () =>
      applyWorkflowAction(siteId, id, action),
    )
  /** For `InlineConfirmation`, which displays the error itself. */
  const runConfirmedWorkflowAction = (action: WorkflowAction, message: string) =>
    runAndReload(label, message, () => applyWorkflowAction(siteId, id, action))
  const importedCounts = Object.entries(counts).filter(([, count]) => count > 0)
  return (
    <section className="qv-automation-card qv-shape-container" aria-label={label}>
      <header>
        <h4>{label}</h4>
        <Badge tone={isCancelled ? 'error' : enabled ? 'success' : 'warning'}>
          {isCancelled ? 'Cancelled' : enabled ? 'Active' : 'Paused'}
        </Badge>
        {!isCancelled && (
          <HintText as="span">
            {policy.approval_mode === 'auto' ? 'Automatic publishing' : 'Approval required'}
          </HintText>
        )}
      </header>
      {isCancelled ? (
        <CalendarWorkflowSummary
          {...props}
          onRestart={() => runWorkflowAction('resume', 'Workflow restarted.')}
        />
      ) : (
        <HintText>
          {formatWorkflowSchedule(workflow)}
          {workflow.last_checked_at &&
            ` · Last checked ${formatUtcDateTime(workflow.last_checked_at, timezone)}`}
        </HintText>
      )}
      {isRunning && enabled && !lastError && <WorkflowProgress workflow={workflow} />}
      {lastError && <Notice tone="error">{lastError}</Notice>}
      <div className="qv-automation-buttons">
        <Button
          size="small"
          aria-expanded={isEdited}
          disabled={isBusy}
          onClick={() => onEdit(!isEdited)}
        >
          {isEdited ? 'Close settings' : 'Edit settings'}
        </Button>
        {!isCancelled && enabled && !isRunning && (
          <Button
            size="small"
            disabled={isBusy}
            onClick={() =>
              void runWorkflowAction('populate', 'Events queued for background processing.')
            }
          >
            Generate now
          </Button>
        )}
        {!isCancelled && (
          <Button
            size="small"
            tone="quiet"
            disabled={isBusy}
            onClick={() =>
              void (enabled
                ? runWorkflowAction('pause', 'Workflow paused.')
                : runWorkflowAction('resume', 'Workflow resumed.'))
            }
          >
            {enabled ? 'Pause' : 'Resume'}
          </Button>
        )}
        {!isCancelled && Boolean(workflow.pending_count) && (
          <Button size="small" tone="quiet" onClick={() => onShowEvents('pending')}>
            View pending events
          </Button>
        )}
        {isCancelled ? (
          <InlineConfirmation
            question="Delete this workflow and its QV history? WordPress events stay. This cannot be undone."
            confirmLabel="Delete permanently"
            cancelLabel="Keep workflow"
            disabled={isBusy}
            onConfirm={() => runConfirmedWorkflowAction('delete', 'Workflow deleted.')}
            trigger={(button) => (
              <Button size="small" tone="quiet" {...button}>
                Delete workflow
              </Button>
            )}
          />
        ) : (
          <InlineConfirmation
            question="Cancel this workflow? Pending work stops; published events stay."
            confirmLabel="Confirm cancellation"
            cancelLabel="Keep workflow"
            disabled={isBusy}
            onConfirm={() => runConfirmedWorkflowAction('cancel', 'Workflow cancelled.')}
            trigger={(button) => (
              <Button size="small" tone="quiet" {...button}>
                Cancel workflow
              </Button>
            )}
          />
        )}
        <HelpTrigger variant="assistant-help" title="Workflow controls">
          Pause holds the queue. Cancel stops the schedule. Delete removes a cancelled workflow and
          its QV import history. Existing WordPress events and saved images stay. A new workflow can
          import those calendar dates again.
        </HelpTrigger>
      </div>
      <ActionError>{props.error}</ActionError>
      {!isCancelled && importedCounts.length > 0 && (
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
        <div className="qv-automation-buttons">
          <HintText as="span">
            {workflow.published_updates_pending} published events have pending updates.
          </HintText>
          <InlineConfirmation
            question="Skip these pending updates and keep the published events as they are? New events will stay in the queue."
            confirmLabel="Keep published versions"
            cancelLabel="Back"
            disabled={isBusy}
            onConfirm={() =>
              runConfirmedWorkflowAction(
                'keep_published',
                'Pending updates cleared for confirmed published events. WordPress unchanged.',
              )
            }
            trigger={(button) => (
              <Button size="small" {...button}>
                Keep published events unchanged
              </Button>
            )}
          />
          <HelpTrigger variant="assistant-help" title="Keep published events unchanged">
            Stops pending changes for events with a confirmed publication receipt. This includes
            pending updates from calendar edits. It does not change WordPress, remove new events, or
            resolve uncertain publications.
          </HelpTrigger>
        </div>
      )}
      {children}
    </section>
  )
}

const formatWorkflowSchedule = ({
  run_time: time,
  timezone,
  horizon_days: days,
}: CalendarWorkflow) => `Daily at ${formatScheduleTime(time, timezone)} · ${days} days ahead`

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

const SOURCE_LABELS = {
  gmail: 'Google Calendar',
  outlook: 'Outlook Calendar',
  feed: 'Published calendar feed',
}
const IMAGE_LABELS = {
  none: 'No image',
  library: 'Reuse a saved image',
  generate_shared: 'One image per recurring series',
  generate_each: 'Different artwork for each date',
}
const FORMAT_LABELS = { png: 'PNG', original: 'Original', jpeg: 'JPG' }

/** Settings of a cancelled workflow, with a button to restart it. */
function CalendarWorkflowSummary(props: WorkflowCardProps & { onRestart: () => unknown }) {
  const { workflow, connections, isBusy, onRestart } = props
  const { policy, source_kind: source, connection_uuid: uuid, calendar_id: calendar } = workflow
  const imageOptions = readImageOptions(getSentPolicy(workflow))
  const account = connections.find((connection) => connection.uuid === uuid)
  const accountName =
    account?.label ||
    account?.email_address ||
    (source === 'feed' ? 'Published feed' : 'Saved connected account')
  return (
    <Section title="View workflow" className="qv-section-quiet" hidesTitleFromAssistant>
      <DetailList
        details={[
          ['Calendar source', SOURCE_LABELS[source]],
          ['Schedule', formatWorkflowSchedule(workflow)],
          [
            'Publication',
            policy.approval_mode === 'auto' ? 'Publish automatically' : 'Prepare for approval',
          ],
          [
            'Event description',
            policy.copy_mode === 'polish'
              ? 'Quorvin rewrites the calendar description'
              : 'Use the exact calendar description',
          ],
          ['Images', IMAGE_LABELS[policy.image_mode]],
          ['Timezone', resolveDisplayZone(workflow.timezone).replaceAll('_', ' ')],
        ]}
      />
      <Section
        title="Source and advanced settings"
        className="qv-section-quiet"
        hidesTitleFromAssistant
      >
        <DetailList
          details={[
            ['Connected account', accountName],
            ...(calendar ? [['Calendar', policy.calendar_name || calendar] as const] : []),
            ['Image format', FORMAT_LABELS[imageOptions.image_format]],
            [
              'Brand style',
              policy.image_brand.name ||
                (imageOptions.image_use_brand ? 'Automatic' : 'No Brand Kit'),
            ],
            [
              'Source cancellations',
              policy.cancellation_policy === 'unpublish'
                ? 'Move linked events to draft'
                : 'Ask before unpublishing',
            ],
          ]}
        />
      </Section>
      {imageOptions.image_style && (
        <p className="qv-automation-text">
          <strong>Saved image guidance</strong>
          <br />
          {imageOptions.image_style}
        </p>
      )}
      <div className="qv-automation-pictures">
        {imageOptions.image_reference_ids.map((fileId) => (
          <AuthImage
            key={fileId}
            fileId={fileId}
            src={path`/api/files/${fileId}/preview`}
            alt="Saved inspiration image"
          />
        ))}
        {policy.image_file_id && (
          <AuthImage
            fileId={policy.image_file_id}
            src={path`/api/files/${policy.image_file_id}/preview`}
            alt="Saved event image"
          />
        )}
      </div>
      {!policy.dismissed_at && (
        <div className="qv-automation-buttons">
          <Button size="small" disabled={isBusy} onClick={() => void onRestart()}>
            Restart workflow
          </Button>
          <HelpTrigger variant="assistant-help" title="Restart workflow">
            Restarts the saved schedule for new work. Previously cancelled occurrences stay
            cancelled. You can edit settings after restarting.
          </HelpTrigger>
        </div>
      )}
    </Section>
  )
}
