import { useSession, useStore } from '../../../kit/data/index.ts'
import { AnimatedDetails } from '../../../kit/motion/index.ts'
import { Badge, Button, ButtonLink, IconButton, ActionError } from '../../../kit/ui/index.ts'
import { ModuleCardButtons, ModuleCard, ModuleRow } from '../modules/frames.tsx'
import { Empty, ModuleRows } from '../modules/lines.tsx'
import type { CardButton } from '../modules/moduleData.ts'
import { useLinkActionFinder, type LinkTarget } from '../modules/linkTargets.ts'
import type { EmailCheckRun } from '../records.ts'
import { useViewStore } from '../view.ts'
import { joinWithMiddleDots, prefixWithName } from '../labels.ts'
import type { EmailItem } from './records.ts'
import { useEmailActivity } from './useEmailActivity.ts'
import {
  formatInboxCheckTime,
  formatInboxCheckCounts,
  getInboxCheckTime,
  getUrlIfKnownWebmail,
} from './getEmailModuleContent.ts'
import './email.css'

type Activity = ReturnType<typeof useEmailActivity>

const INBOX: LinkTarget = { panel: 'emailInbox' }

export function EmailActivityCard() {
  const email = useEmailActivity<HTMLElement>()
  return (
    <ModuleCard
      ref={email.containerRef}
      action={
        <>
          {email.badge && <Badge>{email.badge}</Badge>}
          <EmailSettingsButton />
        </>
      }
      footer={<EmailCardFooter email={email} />}
    >
      <EmailActivityContent email={email} />
    </ModuleCard>
  )
}

export function EmailOverviewRow() {
  const email = useEmailActivity<HTMLLIElement>()
  const view = useViewStore()
  const isOpen = useStore(view, ({ expandedRows }) => expandedRows.includes('email'))
  return (
    <ModuleRow
      ref={email.containerRef}
      label={joinWithMiddleDots('Email & Priority', email.badge)}
      detail={email.summary}
      actions={<EmailSettingsButton />}
      expansion={{
        isOpen,
        onToggle: () => view.toggleRow('email'),
        content: (
          <section aria-label="Email and Priority">
            <div className="qv-email-scroll">
              <EmailActivityContent email={email} />
            </div>
            <EmailCardFooter email={email} />
          </section>
        ),
      }}
    />
  )
}

function EmailSettingsButton() {
  const onOpen = useLinkActionFinder()({ profile: 'email' })
  return (
    onOpen && <IconButton icon="settings" label="Open Communications settings" onClick={onOpen} />
  )
}

function EmailActivityContent({ email }: { email: Activity }) {
  const {
    activity,
    attentionItems,
    items,
    hasReviewed,
    displayOptions,
    changeDisplayOptions,
    problem,
    status,
  } = email
  return (
    <div className="qv-email">
      {problem && <EmailMonitoringProblem email={email} title={problem} />}
      {!activity && !email.error && <Empty>Loading recent priority activity…</Empty>}
      <EmailReviewSchedule email={email} />
      {items.length > 0 && (
        <div role="group" aria-label="Priority messages">
          <h3 className="qv-module-heading">
            Priority Watches & requests · {attentionItems.length}
          </h3>
          {items.map((item) => (
            <PriorityEmail key={item.id} item={item} emailModule={email} />
          ))}
        </div>
      )}
      <output className="qv-module-state">{status}</output>
      {activity && (attentionItems.length > 3 || hasReviewed) && (
        <div>
          {attentionItems.length > 3 && (
            <Button
              size="small"
              tone="quiet"
              onClick={() => changeDisplayOptions({ all: !displayOptions.all })}
            >
              {displayOptions.all ? 'Show fewer' : `View all ${attentionItems.length}`}
            </Button>
          )}
          {hasReviewed && (
            <Button
              size="small"
              tone="quiet"
              onClick={() => changeDisplayOptions({ reviewed: !displayOptions.reviewed })}
            >
              {displayOptions.reviewed ? 'Hide reviewed' : 'Show reviewed'}
            </Button>
          )}
        </div>
      )}
      {activity?.limited && (
        <p className="qv-module-state">
          Showing a bounded recent list. Open Priority Watches or Service Requests for more history.
        </p>
      )}
      <HighPriorityEmails email={email} />
      <InboxChecks email={email} />
      <MonitoredEmailAccounts email={email} />
    </div>
  )
}

function EmailMonitoringProblem({ email, title }: { email: Activity; title: string }) {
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
        {email.error ||
          'Open Accounts & monitoring below for the affected inbox and its last recorded check.'}
      </p>
      <Button
        size="small"
        busy={email.isRefreshing}
        disabled={email.isSaving()}
        onClick={email.refresh}
      >
        {email.isRefreshing ? 'Refreshing…' : 'Refresh activity'}
      </Button>
    </AnimatedDetails>
  )
}

function EmailReviewSchedule({ email: { activity } }: { email: Activity }) {
  const state = activity?.working_state
  if (!state) return null
  const { sources, next_scheduled_at, schedule_note } = state
  return (
    <AnimatedDetails>
      <summary>Review schedule</summary>
      {sources.map(({ connection_uuid, label, last_checked_at, status }) => (
        <p key={connection_uuid}>
          {label}: last reviewed {formatInboxCheckTime(last_checked_at)}
          {status === 'partial' && ' · partial review'}
        </p>
      ))}
      {sources.length === 0 && <p>No saved email review yet.</p>}
      <p>
        {next_scheduled_at
          ? `Next scheduled briefing check: ${formatInboxCheckTime(next_scheduled_at)}`
          : schedule_note}
      </p>
      <p>
        Priority alerts are monitored separately. Use Refresh email now for a fresh inbox check.
      </p>
    </AnimatedDetails>
  )
}

function PriorityEmail({ item, emailModule }: { item: EmailItem; emailModule: Activity }) {
  const { reasons, account_labels } = item
  return (
    <AnimatedDetails className="qv-email-message" data-qv-record={`email ${item.id}`}>
      <summary>
        <span>
          <b>{item.from}</b>
          <span>{item.subject}</span>
        </span>
        {item.occurred_at && <time>{formatInboxCheckTime(item.occurred_at)}</time>}
      </summary>
      {item.excerpt && <p>{item.excerpt}</p>}
      <p className="qv-module-mark" data-tone={item.urgent ? 'warning' : 'neutral'}>
        {joinWithMiddleDots(
          reasons.join(' · '),
          account_labels.join(', '),
          item.reviewed && 'Reviewed',
        )}
      </p>
      <div>
        <OpenEmailButton item={item} />
        <Button
          size="small"
          tone="quiet"
          busy={emailModule.isSaving(item)}
          removesRow={!emailModule.displayOptions.reviewed}
          disabled={!emailModule.activity?.review_available || emailModule.isSaving()}
          onClick={() => emailModule.toggleReviewed(item)}
        >
          {emailModule.isSaving(item)
            ? 'Saving…'
            : item.reviewed
              ? 'Return to attention list'
              : 'Mark reviewed'}
        </Button>
      </div>
      <ActionError>{emailModule.getItemError(item)}</ActionError>
    </AnimatedDetails>
  )
}

/**
 * Button that opens the service request that was created from an email. If there is none, it opens
 * the email itself, or the inbox if the email has no link.
 */
function OpenEmailButton({ item }: { item: EmailItem }) {
  const findAction = useLinkActionFinder()
  const { request_id, request_type } = item
  const href = getUrlIfKnownWebmail(item.source_url)
  if (!request_id && href)
    return (
      <ButtonLink size="small" href={href}>
        Open email
      </ButtonLink>
    )
  const onOpen = findAction(
    request_id
      ? { panel: 'serviceRequestEmail', id: request_id, extra: request_type || 'support' }
      : INBOX,
  )
  return (
    onOpen && (
      <Button size="small" onClick={onOpen}>
        {request_id ? 'Open request' : 'Ask Quorvin'}
      </Button>
    )
  )
}

const getEmailRows = (
  { uuid, items }: EmailCheckRun,
  isCategoryShown: (category: string) => boolean,
) =>
  items
    .filter(({ category }) => isCategoryShown(category))
    .map(({ id, from, subject }) => ({
      id,
      title: prefixWithName(from, subject),
      target: { panel: 'emailInbox', extra: uuid },
    }))

function HighPriorityEmails({ email: { runs, connections } }: { email: Activity }) {
  return runs
    .filter(({ is_search, summary }) => !is_search && summary.priority > 0)
    .map((run) => {
      const inbox = connections.find(({ uuid }) => uuid === run.connection_uuid)
      return (
        <section key={run.uuid} aria-label="High priority email">
          <h3 className="qv-module-heading">
            High priority · {run.summary.priority} · {inbox?.label}
          </h3>
          <ModuleRows rows={getEmailRows(run, (category) => category === 'priority')} />
        </section>
      )
    })
}

function InboxChecks({ email: { runs, connections } }: { email: Activity }) {
  if (connections.length === 0) return null
  return (
    <section aria-label="Inbox checks and other messages">
      {connections.map(({ uuid, label }) => {
        const inboxRuns = runs.filter(({ connection_uuid }) => connection_uuid === uuid)
        return (
          <div key={uuid} className="qv-email-checks">
            <p>
              <b>{label}</b>
              {inboxRuns.length === 0 && ' · Not checked yet'}
            </p>
            {inboxRuns.map((run) => (
              <InboxCheckSummary key={run.uuid} run={run} />
            ))}
          </div>
        )
      })}
    </section>
  )
}

function InboxCheckSummary({ run }: { run: EmailCheckRun }) {
  const { uuid, is_search: isSearch, summary } = run
  const scope = run.scope_label || 'Inbox'
  const tooltip = isSearch
    ? 'Search results only; this is not the full inbox unread total or a priority assessment.'
    : `Saved review: ${scope}. Counts are from this check.`
  const viewButton: CardButton = {
    label: `View ${summary.fetched} ${isSearch ? 'results' : 'checked'}`,
    target: { panel: 'emailInbox', extra: uuid },
    quiet: true,
  }
  return (
    <>
      <p>
        {formatInboxCheckCounts(run)}
        {summary.has_more && ' · more available'}
      </p>
      <p className="qv-module-state" title={tooltip}>
        Checked {formatInboxCheckTime(getInboxCheckTime(run))} · {isSearch ? 'search' : scope}
      </p>
      <ModuleRows rows={getEmailRows(run, (category) => isSearch || category !== 'priority')} />
      <ModuleCardButtons buttons={[viewButton]} />
    </>
  )
}

function MonitoredEmailAccounts({ email: { activity, connections } }: { email: Activity }) {
  const role = useSession((session) => session.role)
  const isTeam = role === 'admin' || role === 'staff'
  const hasAssistant = useLinkActionFinder()({ profile: 'assistant' }) !== undefined && isTeam
  return (
    <AnimatedDetails>
      <summary>Accounts & monitoring ({connections.length})</summary>
      {connections.length === 0 && (
        <p>Connect an inbox to check email and create Priority Watches.</p>
      )}
      {connections.map(({ uuid, label, email_address }) => {
        const account = activity?.accounts.find((it) => it.uuid === uuid)
        return (
          <AnimatedDetails key={uuid}>
            <summary>
              <b>{label}</b> {email_address}
            </summary>
            <p>{account?.message || 'Monitoring status unavailable.'}</p>
            {account?.last_checked_at && (
              <p>Last check: {formatInboxCheckTime(account.last_checked_at)}</p>
            )}
            <ModuleCardButtons
              buttons={[{ label: 'Open Email Inbox', target: INBOX, quiet: true }]}
            />
          </AnimatedDetails>
        )
      })}
      <ModuleCardButtons
        buttons={[
          {
            label: connections.length > 0 ? 'Manage email accounts' : 'Add an email account',
            target: { profile: 'accounts' },
            quiet: true,
          },
          { label: 'Manage Priority Watches', target: { profile: 'email' }, quiet: true },
          ...(isTeam
            ? [
                {
                  label: 'Email Assistant settings',
                  target: { profile: 'assistant' } as const,
                  quiet: true,
                },
              ]
            : []),
        ]}
      />
      {hasAssistant && (
        <p className="qv-module-state">
          Automatic replies are separate from Priority Watch alerts.
        </p>
      )}
    </AnimatedDetails>
  )
}

function EmailCardFooter({ email: { activity, connections } }: { email: Activity }) {
  const findAction = useLinkActionFinder()
  const isConnected = connections.length > 0
  const onOpen = findAction(isConnected ? INBOX : { profile: 'accounts' })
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
          Activity updated {formatInboxCheckTime(activity.refreshed_at)}
        </small>
      )}
    </>
  )
}
