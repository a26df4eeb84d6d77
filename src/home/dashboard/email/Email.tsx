import { useStore } from '../../../kit/data/index.ts'
import { AnimatedDetails } from '../../../kit/motion/index.ts'
import { Badge, Button, IconButton } from '../../../kit/ui/index.ts'
import { ModuleCard } from '../modules/ModuleCard.tsx'
import { ModuleRow } from '../modules/ModuleRow.tsx'
import { ModuleNote } from '../modules/moduleParts.tsx'
import { useLinkActionFinder } from '../modules/linkTargets.ts'
import { useViewStore } from '../createDashboardViewStore.ts'
import { joinWithMiddleDots } from '../labels.ts'
import { useEmailModule, type EmailModule } from './useEmailModule.ts'
import { formatEmailActivityTime } from './emailLabels.ts'
import { EMAIL_INBOX } from './emailLinks.ts'
import { HighPriorityEmails, InboxRuns } from './InboxRuns.tsx'
import { MonitoredEmailAccounts } from './MonitoredEmailAccounts.tsx'
import { PriorityEmail } from './PriorityEmail.tsx'
import './email.css'

/** The email module as a card of the dashboard. */
export function EmailActivityCard() {
  const emailModule = useEmailModule<HTMLElement>()
  return (
    <ModuleCard
      ref={emailModule.containerRef}
      action={
        <>
          {emailModule.badge && <Badge>{emailModule.badge}</Badge>}
          <EmailSettingsButton />
        </>
      }
      footer={<EmailCardFooter emailModule={emailModule} />}
    >
      <EmailActivityContent emailModule={emailModule} />
    </ModuleCard>
  )
}

/** The email module as a row of the dashboard's compact list. */
export function EmailOverviewRow() {
  const emailModule = useEmailModule<HTMLLIElement>()
  const view = useViewStore()
  const isOpen = useStore(view, ({ expandedRows }) => expandedRows.includes('email'))
  return (
    <ModuleRow
      ref={emailModule.containerRef}
      label={joinWithMiddleDots('Email & Priority', emailModule.badge)}
      detail={emailModule.summary}
      actions={<EmailSettingsButton />}
      expansion={{
        isOpen,
        onToggle: () => view.toggleRow('email'),
        content: (
          <section aria-label="Email and Priority">
            <div className="qv-email-scroll">
              <EmailActivityContent emailModule={emailModule} />
            </div>
            <EmailCardFooter emailModule={emailModule} />
          </section>
        ),
      }}
    />
  )
}

function EmailSettingsButton() {
  const findAction = useLinkActionFinder()
  const onOpen = findAction({ profile: 'email' })
  return (
    onOpen && <IconButton icon="settings" label="Open Communications settings" onClick={onOpen} />
  )
}

function EmailActivityContent({ emailModule }: { emailModule: EmailModule }) {
  const {
    activity,
    attentionItems,
    shownItems,
    canChangeListLength,
    hasReviewed,
    displayOptions,
    changeDisplayOptions,
    problem,
    actionStatus,
  } = emailModule
  return (
    <div className="qv-email">
      {problem && <EmailMonitoringProblem emailModule={emailModule} title={problem} />}
      {!activity && !emailModule.error && (
        <ModuleNote>Loading recent priority activity…</ModuleNote>
      )}
      <EmailReviewSchedule emailModule={emailModule} />
      {shownItems.length > 0 && (
        <div role="group" aria-label="Priority messages">
          <h3 className="qv-module-heading">
            Priority Watches & requests · {attentionItems.length}
          </h3>
          {shownItems.map((item) => (
            <PriorityEmail key={item.id} item={item} emailModule={emailModule} />
          ))}
        </div>
      )}
      <output className="qv-module-state">{actionStatus}</output>
      {activity && (canChangeListLength || hasReviewed) && (
        <div>
          {canChangeListLength && (
            <Button
              size="small"
              tone="quiet"
              onClick={() => changeDisplayOptions({ showsAll: !displayOptions.showsAll })}
            >
              {displayOptions.showsAll ? 'Show fewer' : `View all ${attentionItems.length}`}
            </Button>
          )}
          {hasReviewed && (
            <Button
              size="small"
              tone="quiet"
              onClick={() => changeDisplayOptions({ showsReviewed: !displayOptions.showsReviewed })}
            >
              {displayOptions.showsReviewed ? 'Hide reviewed' : 'Show reviewed'}
            </Button>
          )}
        </div>
      )}
      {activity?.limited && (
        <p className="qv-module-state">
          Showing a bounded recent list. Open Priority Watches or Service Requests for more history.
        </p>
      )}
      <HighPriorityEmails emailModule={emailModule} />
      <InboxRuns emailModule={emailModule} />
      <MonitoredEmailAccounts emailModule={emailModule} />
    </div>
  )
}

function EmailMonitoringProblem({
  emailModule,
  title,
}: {
  emailModule: EmailModule
  title: string
}) {
  return (
    <AnimatedDetails>
      {/* Elements with the role `status` aren't part of their parent's accessible name, so the
          summary needs a label. */}
      <summary aria-label={title}>
        {/* Don't use `output`: it counts as a form field, so clicking it wouldn't toggle the
            details. `aria-live` is off, because the result of a refresh is announced below. */}
        <span className="qv-module-warning" role="status" aria-live="off">
          {title}
        </span>
      </summary>
      <p>
        {emailModule.error ||
          'Open Accounts & monitoring below for the affected inbox and its last recorded check.'}
      </p>
      <Button
        size="small"
        busy={emailModule.isRefreshing}
        disabled={emailModule.isSaving}
        onClick={emailModule.refresh}
      >
        {emailModule.isRefreshing ? 'Refreshing…' : 'Refresh activity'}
      </Button>
    </AnimatedDetails>
  )
}

function EmailReviewSchedule({ emailModule: { activity } }: { emailModule: EmailModule }) {
  const state = activity?.working_state
  if (!state) return null
  const { sources, next_scheduled_at, schedule_note } = state
  return (
    <AnimatedDetails>
      <summary>Review schedule</summary>
      {sources.map(({ connection_uuid, label, last_checked_at, status }) => (
        <p key={connection_uuid}>
          {label}: last reviewed {formatEmailActivityTime(last_checked_at)}
          {status === 'partial' && ' · partial review'}
        </p>
      ))}
      {sources.length === 0 && <p>No saved email review yet.</p>}
      <p>
        {next_scheduled_at
          ? `Next scheduled briefing check: ${formatEmailActivityTime(next_scheduled_at)}`
          : schedule_note}
      </p>
      <p>
        Priority alerts are monitored separately. Use Refresh email now for a fresh inbox check.
      </p>
    </AnimatedDetails>
  )
}

function EmailCardFooter({ emailModule: { activity, connections } }: { emailModule: EmailModule }) {
  const findAction = useLinkActionFinder()
  const isConnected = connections.length > 0
  const onOpen = findAction(isConnected ? EMAIL_INBOX : { profile: 'accounts' })
  return (
    <>
      {onOpen && (
        <Button size="small" onClick={onOpen}>
          {isConnected ? 'Open Email Inbox' : 'Connect email'}
        </Button>
      )}
      {activity && (
        <small
          className="qv-module-state"
          title="Refreshing this card reads saved activity; it does not run another email triage."
        >
          Activity updated {formatEmailActivityTime(activity.refreshed_at)}
        </small>
      )}
    </>
  )
}
