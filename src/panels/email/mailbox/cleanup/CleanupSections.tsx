import { formatCount, formatCountWithNoun } from '../../../../lib/text.ts'
import { useState } from 'react'
import type { Action } from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  CheckboxField,
  HintText,
  Notice,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { formatDateTime } from '../../../../lib/time.ts'
import { MailboxSection } from '../MailboxSection.tsx'
import {
  getCleanupStatusLabel,
  hasCleanupEnded,
  isCleanupRunning,
  type CleanupDetail,
  type CleanupEmailStatus,
  type CleanupRun,
  type CleanupCommand,
} from './cleanup.ts'

// The parts of the panel that show the state of a cleanup, and the buttons that change it.

/** Status of the cleanup, with its error and notices. */
export function FolderCleanupProgress({ cleanup }: { cleanup: CleanupRun }) {
  const { scope } = cleanup
  const facts = [
    cleanup.folder_label,
    scope.unread_only ? 'Unread only' : 'All read states',
    scope.before && `Received before ${formatDateTime(scope.before * 1000)}`,
    `${formatCount(cleanup.scanned)} matched`,
    cleanup.suggest_categories
      ? `${formatCount(cleanup.reviewed)} content-reviewed`
      : 'Grouped by sender',
  ]
  return (
    <>
      <div className="qv-cleanup-progress" role="status">
        <strong>{getCleanupStatusLabel(cleanup.status)}</strong>
        <Badge>#{cleanup.id}</Badge>
        {/* Don't let screen readers announce these numbers, because they change every six seconds. */}
        <HintText aria-live="off">{facts.filter(Boolean).join(' · ')}</HintText>
      </div>
      <CleanupErrorNotice cleanup={cleanup} />
      {isCleanupRunning(cleanup.status) && (
        <Notice>
          Runs in the background. You can close this panel. A bell alert appears when the scan or
          batch finishes, or needs attention. Pause or cancel stops future work after any message
          already in flight.
        </Notice>
      )}
      {cleanup.truncated && (
        <Notice>
          This scan reached {formatCountWithNoun(cleanup.scan_limit, 'email')}. Older messages may
          remain; this is not a complete mailbox inventory.
        </Notice>
      )}
    </>
  )
}

function CleanupErrorNotice({ cleanup: { id, error, failure } }: { cleanup: CleanupRun }) {
  if (!error) return null
  if (!failure)
    return (
      <Notice tone="error">
        {error} Choose Resume unattempted work to continue. If it stops again, contact support with
        cleanup #{id}.
      </Notice>
    )
  const time = formatDateTime(failure.at)
  return (
    <Notice tone="error">
      <strong>{failure.title}</strong> {failure.message}
      {failure.steps.length > 0 && (
        <ol>
          {failure.steps.map((step) => (
            <li key={step}>{step}</li>
          ))}
        </ol>
      )}
      <small>
        Saved issue for cleanup #{id}
        {time && ` · ${failure.time_label}: ${time}`}. Use Refresh progress to see the latest saved
        status.
      </small>
    </Notice>
  )
}

/** Number of emails that were moved, restored or skipped, and a list of problems. */
export function CleanupOutcome({ detail: { run: cleanup, issues } }: { detail: CleanupDetail }) {
  const countEmails = (...statuses: CleanupEmailStatus[]) =>
    formatCount(statuses.reduce((sum, status) => sum + (cleanup.counts[status] ?? 0), 0))
  return (
    <>
      <HintText>
        {countEmails('moved')} moved · {countEmails('restored')} restored ·{' '}
        {countEmails('skipped', 'restore_failed')} skipped / unavailable ·{' '}
        {countEmails('uncertain')} unconfirmed · {countEmails('planned', 'restore_pending')} waiting
      </HintText>
      {issues.length > 0 && (
        <MailboxSection
          compact
          icon="info"
          title="Results needing review"
          hint="Unconfirmed actions are never repeated automatically."
        >
          {issues.map(({ subject, message }, index) => (
            <article key={index} className="qv-mailbox-action-card">
              <strong>{subject || '(No subject)'}</strong>
              {message}
            </article>
          ))}
          <HintText as="span">
            Up to 20 entries shown. Check the mailbox for the full result.
          </HintText>
        </MailboxSection>
      )}
    </>
  )
}

interface CommandProps {
  cleanup: CleanupRun
  actionRunner: Action
  onCommand: (command: CleanupCommand) => void
}

/** Buttons that pause, resume, cancel or refresh the cleanup. */
export function CleanupControls({
  cleanup,
  actionRunner,
  onCommand,
  onRefresh,
}: CommandProps & { onRefresh: () => void }) {
  const canResume = cleanup.status === 'paused' || cleanup.status === 'attention'
  const renderCommandButton = (command: CleanupCommand, label: string) => (
    <Button
      size="small"
      busy={actionRunner.isBusy(command)}
      disabled={actionRunner.busy}
      onClick={() => onCommand(command)}
    >
      {label}
    </Button>
  )
  return (
    <Toolbar>
      {isCleanupRunning(cleanup.status) && renderCommandButton('pause', 'Pause')}
      {canResume && renderCommandButton('resume', 'Resume unattempted work')}
      {!hasCleanupEnded(cleanup.status) && renderCommandButton('cancel', 'Cancel remaining work')}
      <Button
        tone="quiet"
        size="small"
        icon="refresh"
        busy={actionRunner.isBusy('refresh')}
        disabled={actionRunner.busy}
        onClick={onRefresh}
      >
        Refresh progress
      </Button>
    </Toolbar>
  )
}

/** Lets the user move emails back to the folder that was cleaned up. */
export function RestoreMovedEmailsSection({ cleanup, actionRunner, onCommand }: CommandProps) {
  const [hasAgreed, setAgreed] = useState(false)
  const { recoverable: recoverableCount } = cleanup
  const [have, their] = recoverableCount === 1 ? ['has', 'its'] : ['have', 'their']
  const hasUnrecoverableMoves = (cleanup.counts['moved'] ?? 0) > recoverableCount
  // While a batch waits for approval, the user has to decide about it first.
  const canRestore =
    recoverableCount > 0 && !isCleanupRunning(cleanup.status) && cleanup.status !== 'approval'
  return (
    <>
      {canRestore && (
        <MailboxSection
          compact
          icon="refresh"
          title="Recover recorded moves"
          hint={`${formatCountWithNoun(recoverableCount, 'moved email')} ${have} a safe provider reference.`}
        >
          <p>
            Restore those emails to <b>{cleanup.folder_label}</b>. Messages moved again, removed or
            expired at the provider will be skipped. Previously completed work is not undone by
            Cancel.
          </p>
          <CheckboxField
            label={`Restore the ${formatCountWithNoun(recoverableCount, 'available recorded move')} to ${their} original folder.`}
            value={hasAgreed}
            onChange={setAgreed}
          />
          <Toolbar>
            <Button
              busy={actionRunner.isBusy('restore')}
              disabled={!hasAgreed || actionRunner.busy}
              onClick={() => onCommand('restore')}
            >
              Restore recorded moves
            </Button>
          </Toolbar>
        </MailboxSection>
      )}
      {hasUnrecoverableMoves && (
        <HintText>
          Some moves have no safe recovery reference. Use your email app to inspect or restore them.
        </HintText>
      )}
    </>
  )
}
