import { isNotFoundError } from '../../../lib/http.ts'
import { formatCount } from '../../../lib/text.ts'
import { useImperativeHandle, useState, type ReactNode, type Ref } from 'react'
import {
  usePanelAdapter,
  useConfirmLeave,
  type UnsavedInputTracker,
} from '../../../kit/context/index.ts'
import { usePagedList, usePoll, useStableCallback } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Badge,
  Button,
  HintText,
  IconButton,
  ListStatusMessages,
  Notice,
  NewTabLink,
  Select,
  usePhoneStylingAttribute,
} from '../../../kit/ui/index.ts'
import { EmailRow, type EmailRowProps } from './EmailRow.tsx'
import {
  getMissingEmailsNote,
  getSearchFilterLabel,
  getRequestedSearchFilters,
  getEmailReviewStatusText,
  isEmailReviewRunning,
  isSearch,
  loadEmailReport,
  describeEmailReportForAssistant,
  REPORT_FILTERS,
  applyCorrectionToReport,
  appendActionReplacingOpposite,
  type ReportFilter,
  type ReportPage,
  type ReportRun,
  type SenderAction,
} from './report.ts'

export interface ReportHandle {
  /** Reloads the displayed emails and keeps unsaved input. */
  reload: () => Promise<unknown>
}

interface ReportProps {
  ref: Ref<ReportHandle>
  runUuid: string
  threadId: number | null
  /**
   * Called if the email review no longer exists, for example because it was deleted on another
   * device.
   */
  onDeleted: () => void
  /** Buttons that act on the whole email review, for example "Archive". */
  actions: ReactNode
  /** More information about the review, shown below its name. */
  children: ReactNode
}

/** Shows the result of an email review: the emails that the assistant has found in a mailbox. */
export function EmailReport(props: ReportProps) {
  const { ref, runUuid, threadId, onDeleted, actions, children } = props
  const [category, setCategory] = useState<ReportFilter>('visible')
  const [openIds, setOpenIds] = useState<readonly number[]>([])
  /**
   * Actions that the user has run for the sender of each email, such as "Always Show", by email id.
   * They are stored here, because an email's row is unmounted when the filter changes, and can
   * appear again with another filter.
   */
  const [actionsByEmail, setActionsByEmail] = useState<
    Readonly<Record<number, readonly SenderAction[]>>
  >({})
  const confirmLeave = useConfirmLeave()
  /** For each displayed email, by id: tracks whether its row has unsaved input. */
  const [inputTrackers] = useState(() => new Map<number | string, UnsavedInputTracker>())
  const list = usePagedList<ReportPage>(
    ['email report', runUuid, category],
    async (_page, signal, before) => {
      try {
        return await loadEmailReport(runUuid, category, before?.nextOffset ?? 0, signal)
      } catch (failure) {
        // The review was deleted. Close the report, unless an email has unsaved input.
        if (
          isNotFoundError(failure) &&
          ![...inputTrackers.values()].some((inputTracker) => inputTracker.isDirty())
        )
          onDeleted()
        throw failure
      }
    },
    {
      keepOld: true,
      reloadOn: [],
      shouldKeep: ({ id }) => inputTrackers.get(id)?.isDirty() ?? false,
    },
  )
  useImperativeHandle(ref, () => ({ reload: () => list.reload() }))
  const run = list.data?.last.run
  const isActive = run !== undefined && isEmailReviewRunning(run)
  usePoll(() => list.reload(), { everyMs: 3000, enabled: isActive })
  const { items, hasMore } = list
  usePanelAdapter({
    view: 'messages',
    selected: { run_uuid: runUuid },
    filters: { category, loaded: items.length },
    loading: list.loading || list.outdated || list.loadingMore,
    ...(run && { observation: describeEmailReportForAssistant(runUuid, items, hasMore, openIds) }),
  })

  const handleToggle = useStableCallback((id: number) =>
    setOpenIds((known) =>
      known.includes(id) ? known.filter((other) => other !== id) : [...known, id],
    ),
  )
  const handleSenderAction = useStableCallback((id: number, action: SenderAction) =>
    setActionsByEmail((known) => ({
      ...known,
      [id]: appendActionReplacingOpposite(known[id], action),
    })),
  )
  const handleEmailChange = useStableCallback<Parameters<EmailRowProps['onChange']>, void>(
    (id, change) =>
      list.change((shown) => ({
        ...shown,
        items: shown.items.map((email) => (email.id === id ? { ...email, ...change } : email)),
      })),
  )
  const handleCorrection = useStableCallback<Parameters<EmailRowProps['onCorrected']>, void>(
    (id, answer) => list.change((shown) => applyCorrectionToReport(shown, id, answer)),
  )

  const hasFailed = run?.status === 'failed'
  const [isAboutOpen, setAboutOpen] = useState(false)
  return (
    <div className="qv-email-report" {...usePhoneStylingAttribute('communications')}>
      <header className="qv-email-report-name">
        {run && (
          <h3 className="qv-record-name">{isSearch(run) ? 'Saved Search' : 'Review Summary'}</h3>
        )}
        {run && (
          <IconButton
            icon="info"
            label="About this review"
            aria-expanded={isAboutOpen}
            onClick={() => setAboutOpen(!isAboutOpen)}
          />
        )}
        <span>{actions}</span>
      </header>
      {children}
      {run && (
        <EmailReportHeader run={run} shownCount={items.length} isExplanationOpen={isAboutOpen}>
          {!isActive && !hasFailed && !isSearch(run) && (
            <Select
              aria-label="Messages"
              field="reportCategory"
              value={category}
              onChange={(next) =>
                confirmLeave(() => {
                  setOpenIds([])
                  setCategory(next)
                })
              }
              options={REPORT_FILTERS}
            />
          )}
        </EmailReportHeader>
      )}
      <ListStatusMessages
        load={list}
        count={items.length}
        empty={
          !run || isActive || hasFailed ? <></> : { icon: 'mail', ...getEmptyReportMessage(run) }
        }
      >
        {/* An email can match the old and the new filter. Remount the list, so that the email
            doesn't keep input that the user has discarded. */}
        <ol key={category} className="qv-emails" aria-busy={list.outdated}>
          {items.map((email) => (
            <EmailRow
              key={email.id}
              email={email}
              runUuid={runUuid}
              account={run ? formatEmailAccount(run) : ''}
              threadId={threadId}
              isSearch={run !== undefined && isSearch(run)}
              canAddLeads={run?.can_add_leads ?? false}
              canManage={run?.provider === 'imap' || run?.provider === 'outlook'}
              isOpen={openIds.includes(email.id)}
              senderActions={actionsByEmail[email.id] ?? NOTHING_DONE}
              inputTrackers={inputTrackers}
              onToggle={handleToggle}
              onDone={handleSenderAction}
              onChange={handleEmailChange}
              onCorrected={handleCorrection}
            />
          ))}
        </ol>
        {hasMore && (
          <div>
            <Button busy={list.loadingMore} onClick={list.showMore}>
              {list.loadingMore ? 'Loading…' : 'Show the next 10'}
            </Button>
            <HintText>
              Uses this saved triage run; it does not contact your email server again.
            </HintText>
          </div>
        )}
      </ListStatusMessages>
      {run && getMissingEmailsNote(run) && <HintText>{getMissingEmailsNote(run)}</HintText>}
    </div>
  )
}

const NOTHING_DONE: readonly SenderAction[] = []

function getEmptyReportMessage(run: ReportRun) {
  if (run.status === 'stopped' && run.item_count === 0)
    return isSearch(run)
      ? { title: 'Search stopped', text: 'The search was stopped before it found any messages.' }
      : {
          title: 'No messages reviewed',
          text: 'The review was stopped before it read any messages.',
        }
  if (isSearch(run))
    return {
      title: 'No matching messages',
      text: 'Try different search terms or folders in Check Mail.',
    }
  if (run.item_count > 0)
    return { title: 'No messages here', text: 'Choose a different filter above.' }
  return { title: 'No messages reviewed', text: 'This check found no messages to review.' }
}

function formatEmailAccount(run: ReportRun): string {
  const account = run.provider_account_label || run.provider.toUpperCase()
  return run.provider_account_email ? `${account} (${run.provider_account_email})` : account
}

interface ReportHeadProps {
  run: ReportRun
  shownCount: number
  /** Whether the text that explains the email review is expanded. */
  isExplanationOpen: boolean
  /** Menu that filters the emails. */
  children: ReactNode
}

function EmailReportHeader({ run, shownCount, isExplanationOpen, children }: ReportHeadProps) {
  const isActive = isEmailReviewRunning(run)
  const isFinished = !isActive && run.status !== 'failed'
  const { mail_app: app, review_progress: progress } = run
  const details = [
    getEmailReviewStatusText(run),
    formatEmailAccount(run),
    run.scope_label,
    isFinished && `showing ${formatCount(shownCount)} of ${formatCount(run.item_count)}`,
  ].filter(Boolean)
  return (
    <>
      <div className="qv-email-report-head">
        <HintText>{details.join(' · ')}</HintText>
        <div className="qv-email-line">
          {children}
          {isFinished && <PriorityCounts run={run} />}
          {app && (
            <NewTabLink className="qv-email-link" href={app.mail_app_url}>
              {app.mail_app_label}
            </NewTabLink>
          )}
        </div>
      </div>
      <AnimatedCollapse open={isExplanationOpen}>
        <div className="qv-email-about">
          <EmailReviewExplanation run={run} />
        </div>
      </AnimatedCollapse>
      {isActive && (
        <Notice>
          {run.status === 'queued'
            ? 'The review is safely queued. Quorvin will notify you when the saved result is ready.'
            : 'Quorvin is reviewing this bounded message window in the background. You can keep working; this panel will refresh automatically.'}
          {progress && progress.phase !== 'filtering' && (
            // The numbers change every three seconds. Without `aria-live`, screen readers would
            // announce the whole notice each time.
            <p aria-live="off">
              Content review: {progress.reviewed} complete · {progress.partial} partial ·{' '}
              {progress.pending} pending.
            </p>
          )}
        </Notice>
      )}
      {run.status === 'failed' && (
        <Notice tone="error">
          {run.stopped
            ? 'Stop requested. A request already in progress may finish first.'
            : run.review_error ||
              'This email check did not complete. That does not mean there are no important messages. You can retry this review.'}
        </Notice>
      )}
      {run.review_notice && !isActive && <Notice tone="warning">{run.review_notice}</Notice>}
      {run.provider === 'imap' && run.mark_read_requested && (
        <HintText>
          IMAP mark-as-read applied to {formatCount(run.mark_read_applied_count)} reviewed or
          rule-filtered message(s)
          {run.mark_read_failed_count > 0 && `; ${formatCount(run.mark_read_failed_count)} failed`}.
        </HintText>
      )}
    </>
  )
}

const PriorityCounts = ({ run }: { run: ReportRun }) =>
  isSearch(run) ? (
    <Badge tone="accent">Search matches · not priority-rated</Badge>
  ) : (
    <span className="qv-email-counts">
      <Badge tone="error">High {formatCount(run.priority_count)}</Badge>
      <Badge tone="warning">Medium / review {formatCount(run.useful_count)}</Badge>
      <Badge>Low / filtered {formatCount(run.skipped_count)}</Badge>
    </span>
  )

function EmailReviewExplanation({ run }: { run: ReportRun }) {
  const { manual_request: request } = run
  return (
    <>
      {request && (
        <p>
          This check: up to {request.count} {isSearch(run) ? 'matching results' : 'messages'} ·{' '}
          {request.label}.
          {getRequestedSearchFilters(run).map(([name, value]) => (
            <span key={name}>
              {' '}
              <b>{getSearchFilterLabel(name)}:</b> {value}.
            </span>
          ))}{' '}
          Names, addresses, subjects and dates use ordinary search matching; topic and description
          use AI within the chosen review budget. Literal filters search the selected folders before
          that budget, an unfinished review keeps the matches it confirmed, and dates use your
          profile’s time zone. Your saved settings were not changed.
        </p>
      )}
      <p>
        Reviews use the selected folders and your saved sender rules. Long messages may be cut off,
        and attachments are not reviewed: a paperclip means that files were attached, not that they
        were read. Inline signature images are left out when Quorvin recognizes them; older or
        header-only results may be missing attachment details. Always Show and Always Skip affect
        these summaries, not your provider’s spam blocking.
      </p>
      <p>
        Gmail connections are read-only; authorized Microsoft and IMAP accounts support mailbox
        actions. Viewing a message here does not mark it read, while opening your mail application
        follows that application’s settings.
      </p>
    </>
  )
}
