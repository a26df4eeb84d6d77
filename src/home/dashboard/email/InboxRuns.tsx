import { ModuleCardButtons } from '../modules/ModuleCardButtons.tsx'
import { ModuleLines } from '../modules/moduleParts.tsx'
import type { CardButton } from '../modules/moduleData.ts'
import type { EmailCheckRun } from '../records.ts'
import { prefixWithName } from '../labels.ts'
import type { EmailModule } from './useEmailModule.ts'
import { formatEmailActivityTime, formatInboxRunCounts, getInboxRunTime } from './emailLabels.ts'
import { getInboxRunTarget } from './emailLinks.ts'

/** Email that was found by a "run," which is either a check of an inbox or a search in it. */
type InboxRunEmail = EmailCheckRun['items'][number]

const isHighPriority = ({ category }: InboxRunEmail) => category === 'priority'

const getEmailLines = (emails: readonly InboxRunEmail[], run: EmailCheckRun) =>
  emails.map(({ id, from, subject }) => ({
    id,
    title: prefixWithName(from, subject),
    target: getInboxRunTarget(run),
  }))

/** The emails that the latest checks have classified as high priority. */
export function HighPriorityEmails({
  emailModule: { runs, connections },
}: {
  emailModule: EmailModule
}) {
  return runs
    .filter(({ is_search, summary }) => !is_search && summary.priority > 0)
    .map((run) => {
      const inbox = connections.find(({ uuid }) => uuid === run.connection_uuid)
      return (
        <section key={run.uuid} aria-label="High priority email">
          <h3 className="qv-module-heading">
            High priority · {run.summary.priority} · {inbox?.label}
          </h3>
          <ModuleLines lines={getEmailLines(run.items.filter(isHighPriority), run)} />
        </section>
      )
    })
}

/** The latest checks and searches of each connected inbox, with their other emails. */
export function InboxRuns({ emailModule: { runs, connections } }: { emailModule: EmailModule }) {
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
              <InboxRunSummary key={run.uuid} run={run} />
            ))}
          </div>
        )
      })}
    </section>
  )
}

function InboxRunSummary({ run }: { run: EmailCheckRun }) {
  const { is_search: isSearch, items, summary } = run
  // `HighPriorityEmails` shows the others.
  const shownEmails = isSearch ? items : items.filter((email) => !isHighPriority(email))
  const scope = run.scope_label || 'Inbox'
  const tooltip = isSearch
    ? 'Search results only; this is not the full inbox unread total or a priority assessment.'
    : `Saved review: ${scope}. Counts are from this check.`
  const viewButton: CardButton = {
    label: `View ${summary.fetched} ${isSearch ? 'results' : 'checked'}`,
    target: getInboxRunTarget(run),
    quiet: true,
  }
  return (
    <>
      <p>
        {formatInboxRunCounts(run)}
        {summary.has_more && ' · more available'}
      </p>
      <p className="qv-module-state" title={tooltip}>
        Checked {formatEmailActivityTime(getInboxRunTime(run))} · {isSearch ? 'search' : scope}
      </p>
      <ModuleLines lines={getEmailLines(shownEmails, run)} />
      <ModuleCardButtons buttons={[viewButton]} />
    </>
  )
}
