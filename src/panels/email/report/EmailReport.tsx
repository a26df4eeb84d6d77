import { isNotFoundError } from '../../../lib/http.ts'
import { useImperativeHandle, useState, type ReactNode, type Ref } from 'react'
import {
  usePanelAdapter,
  useConfirmLeave,
  type UnsavedInputTracker,
} from '../../../kit/context/index.ts'
import { usePagedList, usePoll, useStableCallback } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  IconButton,
  ListStatusMessages,
  Select,
  usePhoneStylingAttribute,
} from '../../../kit/ui/index.ts'
import { EmailReportHeader } from './EmailReportHeader.tsx'
import { EmailRow, type EmailRowProps } from './EmailRow.tsx'
import {
  getMissingEmailsNote,
  isEmailReviewRunning,
  isSearch,
  loadEmailReport,
  describeEmailReportForAssistant,
  formatEmailAccount,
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
  const hasUnsavedInput = () =>
    [...inputTrackers.values()].some((inputTracker) => inputTracker.isDirty())
  const emailList = usePagedList<ReportPage>(
    ['email report', runUuid, category],
    async (_page, signal, previousPage) => {
      try {
        return await loadEmailReport(runUuid, category, previousPage?.nextOffset ?? 0, signal)
      } catch (failure) {
        // The review was deleted. Close the report, unless an email has unsaved input.
        if (isNotFoundError(failure) && !hasUnsavedInput()) onDeleted()
        throw failure
      }
    },
    {
      keepOld: true,
      reloadOn: [],
      shouldKeep: ({ id }) => inputTrackers.get(id)?.isDirty() ?? false,
    },
  )
  useImperativeHandle(ref, () => ({ reload: () => emailList.reload() }))
  const run = emailList.data?.last.run
  const isActive = run !== undefined && isEmailReviewRunning(run)
  usePoll(() => emailList.reload(), { everyMs: 3000, enabled: isActive })
  const { items, hasMore } = emailList
  usePanelAdapter({
    view: 'messages',
    selected: { run_uuid: runUuid },
    filters: { category, loaded: items.length },
    loading: emailList.loading || emailList.outdated || emailList.loadingMore,
    ...(run && { observation: describeEmailReportForAssistant(runUuid, items, hasMore, openIds) }),
  })

  const handleToggle = useStableCallback((id: number) =>
    setOpenIds((current) =>
      current.includes(id) ? current.filter((other) => other !== id) : [...current, id],
    ),
  )
  const handleSenderAction = useStableCallback((id: number, action: SenderAction) =>
    setActionsByEmail((current) => ({
      ...current,
      [id]: appendActionReplacingOpposite(current[id], action),
    })),
  )
  const handleEmailChange = useStableCallback<Parameters<EmailRowProps['onChange']>, void>(
    (id, change) =>
      emailList.change((current) => ({
        ...current,
        items: current.items.map((email) => (email.id === id ? { ...email, ...change } : email)),
      })),
  )
  const handleCorrection = useStableCallback<Parameters<EmailRowProps['onCorrected']>, void>(
    (id, answer) => emailList.change((current) => applyCorrectionToReport(current, id, answer)),
  )

  const hasFailed = run?.status === 'failed'
  const missingEmailsNote = run && getMissingEmailsNote(run)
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
        load={emailList}
        count={items.length}
        empty={
          !run || isActive || hasFailed ? <></> : { icon: 'mail', ...getEmptyReportMessage(run) }
        }
      >
        {/* An email can match the old and the new filter. Remount the list, so that the email
            doesn't keep input that the user has discarded. */}
        <ol key={category} className="qv-emails" aria-busy={emailList.outdated}>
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
              senderActions={actionsByEmail[email.id] ?? NO_SENDER_ACTIONS}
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
            <Button busy={emailList.loadingMore} onClick={emailList.showMore}>
              {emailList.loadingMore ? 'Loading…' : 'Show the next 10'}
            </Button>
            <HintText>
              Uses this saved triage run; it does not contact your email server again.
            </HintText>
          </div>
        )}
      </ListStatusMessages>
      {missingEmailsNote && <HintText>{missingEmailsNote}</HintText>}
    </div>
  )
}

const NO_SENDER_ACTIONS: readonly SenderAction[] = []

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
