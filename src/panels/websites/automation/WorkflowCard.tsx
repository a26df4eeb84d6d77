import type { ReactNode } from 'react'
import {
  AuthImage,
  Badge,
  Button,
  ConfirmInPlace,
  Facts,
  HelpTrigger,
  Hint,
  Notice,
  ProgressBar,
  Refusal,
  Section,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { readImageOptions } from '../../../publishing/index.ts'
import { formatScheduleTime, formatUtcDateTime, resolveDisplayZone } from '../times/times.ts'
import {
  changeWorkflow,
  type CalendarAutomationStatus,
  type CalendarWorkflow,
  type ItemFilter,
  type WorkflowAction,
} from './automation.ts'
import type { Finish, Write } from './CalendarAutomation.tsx'

interface WorkflowCardProps {
  siteId: number | string
  workflow: CalendarWorkflow
  connections: CalendarAutomationStatus['connections']
  isBusy: boolean
  /** Why the last action on this workflow failed. */
  error: string | null
  isEdited: boolean
  write: Write
  finish: Finish
  onEdit: (isOn: boolean) => void
  /** Expands the list of imported events with this filter. */
  onShow: (filter: ItemFilter) => void
  /** The settings form, while it is open. */
  children: ReactNode
}

/** A workflow that watches one calendar, with the state of its events and its actions. */
export function WorkflowCard(props: WorkflowCardProps) {
  const { siteId, workflow, isBusy, isEdited, write, finish, onEdit, onShow, children } = props
  const { id, label, enabled, policy, timezone, counts, last_error: fault } = workflow
  const isCancelled = policy.cancelled_at !== ''
  const isRunning = workflow.processing || workflow.run_queued
  const run = (action: WorkflowAction, message: string) =>
    write(`workflow ${id}`, action, label, message, () => changeWorkflow(siteId, id, action))
  const confirmed = (action: WorkflowAction, message: string) =>
    finish(label, message, () => changeWorkflow(siteId, id, action))
  const imported = Object.entries(counts).filter(([, count]) => count > 0)
  return (
    <section className="qv-automation-card qv-shape-container" aria-label={label}>
      <header>
        <h4>{label}</h4>
        <Badge tone={isCancelled ? 'error' : enabled ? 'success' : 'warning'}>
          {isCancelled ? 'Cancelled' : enabled ? 'Active' : 'Paused'}
        </Badge>
        {!isCancelled && (
          <Hint as="span">
            {policy.approval_mode === 'auto' ? 'Automatic publishing' : 'Approval required'}
          </Hint>
        )}
      </header>
      {isCancelled ? (
        <CalendarWorkflowSummary
          {...props}
          onRestart={() => run('resume', 'Workflow restarted.')}
        />
      ) : (
        <Hint>
          {scheduleOf(workflow)}
          {workflow.last_checked_at &&
            ` · Last checked ${formatUtcDateTime(workflow.last_checked_at, timezone)}`}
        </Hint>
      )}
      {isRunning && enabled && !fault && <Running workflow={workflow} />}
      {fault && <Notice tone="error">{fault}</Notice>}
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
            onClick={() => void run('populate', 'Events queued for background processing.')}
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
              void (enabled ? run('pause', 'Workflow paused.') : run('resume', 'Workflow resumed.'))
            }
          >
            {enabled ? 'Pause' : 'Resume'}
          </Button>
        )}
        {!isCancelled && Boolean(workflow.pending_count) && (
          <Button size="small" tone="quiet" onClick={() => onShow('pending')}>
            View pending events
          </Button>
        )}
        {isCancelled ? (
          <ConfirmInPlace
            question="Delete this workflow and its QV history? WordPress events stay. This cannot be undone."
            confirm="Delete permanently"
            keep="Keep workflow"
            disabled={isBusy}
            onConfirm={() => confirmed('delete', 'Workflow deleted.')}
            trigger={(button) => (
              <Button size="small" tone="quiet" {...button}>
                Delete workflow
              </Button>
            )}
          />
        ) : (
          <ConfirmInPlace
            question="Cancel this workflow? Pending work stops; published events stay."
            confirm="Confirm cancellation"
            keep="Keep workflow"
            disabled={isBusy}
            onConfirm={() => confirmed('cancel', 'Workflow cancelled.')}
            trigger={(button) => (
              <Button size="small" tone="quiet" {...button}>
                Cancel workflow
              </Button>
            )}
          />
        )}
        <HelpTrigger family="assistant-help" title="Workflow controls">
          Pause holds the queue. Cancel stops the schedule. Delete removes a cancelled workflow and
          its QV import history. Existing WordPress events and saved images stay. A new workflow can
          import those calendar dates again.
        </HelpTrigger>
      </div>
      <Refusal>{props.error}</Refusal>
      {!isCancelled && imported.length > 0 && (
        <Section title="Import history" className="qv-section-quiet" named={false}>
          <Hint>
            {Object.entries(counts)
              .map(([state, count]) => `${count} ${state}`)
              .join(' · ')}
          </Hint>
          <Button size="small" tone="quiet" onClick={() => onShow('all')}>
            View saved imports
          </Button>
        </Section>
      )}
      {workflow.published_updates_pending > 0 && (
        <div className="qv-automation-buttons">
          <Hint as="span">
            {workflow.published_updates_pending} published events have pending updates.
          </Hint>
          <ConfirmInPlace
            question="Skip these pending updates and keep the published events as they are? New events will stay in the queue."
            confirm="Keep published versions"
            keep="Back"
            disabled={isBusy}
            onConfirm={() =>
              confirmed(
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
          <HelpTrigger family="assistant-help" title="Keep published events unchanged">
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

const scheduleOf = ({ run_time: time, timezone, horizon_days: days }: CalendarWorkflow) =>
  `Daily at ${formatScheduleTime(time, timezone)} · ${days} days ahead`

function Running({ workflow }: { workflow: CalendarWorkflow }) {
  const { processing, pending_count: pending, counts } = workflow
  const count = (...states: string[]) =>
    states.reduce((sum, state) => sum + (counts[state] ?? 0), 0)
  return (
    <div className="qv-automation-running" role="status">
      <span>
        {processing ? 'Processing your calendar batch' : 'Waiting for the background worker'}{' '}
        <HelpTrigger family="assistant-help" title="Background processing">
          The queue keeps running in batches, so you can close this panel. If one event fails, the
          others continue, unless the connection needs attention.
        </HelpTrigger>
      </span>
      <ProgressBar label="Calendar batch in progress" value={null} />
      <Hint>
        {count('published')} published · {count('review')} ready for review ·{' '}
        {count('failed', 'uncertain', 'missing')} need attention · {pending ?? count('queued')}{' '}
        waiting or in progress
      </Hint>
    </div>
  )
}

const SOURCES = {
  gmail: 'Google Calendar',
  outlook: 'Outlook Calendar',
  feed: 'Published calendar feed',
}
const IMAGES = {
  none: 'No image',
  library: 'Reuse a saved image',
  generate_shared: 'One image per recurring series',
  generate_each: 'Different artwork for each date',
}
const FORMATS = { png: 'PNG', original: 'Original', jpeg: 'JPG' }

/** Settings of a cancelled workflow, with a button to restart it. */
function CalendarWorkflowSummary(props: WorkflowCardProps & { onRestart: () => unknown }) {
  const { workflow, connections, isBusy, onRestart } = props
  const { policy, source_kind: source, connection_uuid: uuid, calendar_id: calendar } = workflow
  const images = readImageOptions(workflow.stored)
  const account = connections.find((connection) => connection.uuid === uuid)
  const accountName =
    account?.label ||
    account?.email_address ||
    (source === 'feed' ? 'Published feed' : 'Saved connected account')
  return (
    <Section title="View workflow" className="qv-section-quiet" named={false}>
      <Facts
        facts={[
          ['Calendar source', SOURCES[source]],
          ['Schedule', scheduleOf(workflow)],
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
          ['Images', IMAGES[policy.image_mode]],
          ['Timezone', resolveDisplayZone(workflow.timezone).replaceAll('_', ' ')],
        ]}
      />
      <Section title="Source and advanced settings" className="qv-section-quiet" named={false}>
        <Facts
          facts={[
            ['Connected account', accountName],
            ...(calendar ? [['Calendar', policy.calendar_name || calendar] as const] : []),
            ['Image format', FORMATS[images.image_format]],
            [
              'Brand style',
              policy.image_brand.name || (images.image_use_brand ? 'Automatic' : 'No Brand Kit'),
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
      {images.image_style && (
        <p className="qv-automation-text">
          <strong>Saved image guidance</strong>
          <br />
          {images.image_style}
        </p>
      )}
      <div className="qv-automation-pictures">
        {images.image_reference_ids.map((fileId) => (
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
          <HelpTrigger family="assistant-help" title="Restart workflow">
            Restarts the saved schedule for new work. Previously cancelled occurrences stay
            cancelled. You can edit settings after restarting.
          </HelpTrigger>
        </div>
      )}
    </Section>
  )
}
