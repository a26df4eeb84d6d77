/*
 * Pages through the submissions of a period and lets the user select some of them for export. The
 * loaded rows determine what can be selected, and the selection in turn feeds the export buttons
 * and the context given to the assistant. If `openId` is set, one submission is rendered in place
 * of the list, but the list's hooks still run before that. While rows of a previous query are on
 * display, selecting is disabled and the totals and the count are hidden.
 */
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { usePagedList, useSelection } from '../../../kit/data/index.ts'
import {
  HelpPopover,
  HintText,
  List,
  ListOrStatus,
  Pagination,
  Row,
  Section,
  SelectionBar,
} from '../../../kit/ui/index.ts'
import type { Period } from '../../../lib/period.ts'
import { formatCountWithNoun, titleCaseKey } from '../../../lib/text.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { periodQuery } from '../expenses.ts'
import {
  formatCentsWithCurrency,
  GUIDANCE,
  isStillSubmitted,
  loadExpenseSubmissions,
  type Submission,
  type SubmissionId,
} from './team.ts'
import { ExpenseSubmissionView } from './ExpenseSubmissionView.tsx'
import { TeamExpenseExportButtons } from './TeamExpenseExportButtons.tsx'
import { CurrencyTotals } from './CurrencyTotals.tsx'

interface TeamExpensesProps {
  period: Period
  /** True to show the user's own submissions, false for those of the whole team. */
  isMine: boolean
  /**
   * Affects wording only: the text for an empty list and the question asked before a withdrawal.
   */
  isOwner: boolean
  /** Id of the submission to show instead of the list. */
  openId: SubmissionId | null
  onOpen: (id: SubmissionId) => void
  /**
   * Passed on to the open submission; the list has no withdrawal of its own.
   */
  onWithdrawn: () => void
}

/** Lists the expenses that the user or the team has submitted to Finance. */
export function SubmittedExpenses(props: TeamExpensesProps) {
  const { period, isMine, isOwner, openId, onOpen, onWithdrawn } = props
  // The key contains everything besides the page that the request depends on, so a change of
  // period or of `isMine` leads to a different list. Loading is disabled while a single submission
  // is open.
  const list = usePagedList(
    ['submissions', isMine, period.start, period.end],
    (page, signal) => loadExpenseSubmissions(period, isMine, page, signal),
    { enabled: openId === null, keepPreviousData: true, reloadOn: ['budget'] },
  )

  // Submissions with another status stay visible in the list but can't be selected. If 7 and 9 are
  // "submitted" and 8 is not, this gives 7 and 9, and the checkbox of 8 is disabled.
  const submittedIds = list.items.filter(isStillSubmitted).map(({ id }) => id)
  // `shown` stays undefined until there is data, which keeps "not loaded yet" distinct from a
  // loaded page without selectable rows.
  const selection = useSelection({
    shown: list.data && submittedIds,
    disabled: list.isPreviousData,
  })
  const { ids: selectedIds } = selection
  // With 7 and 9 selected, the assistant gets "7,9" and a count of 2; with no selection, an empty
  // string and 0.
  const assistantContext = {
    view: isMine ? 'my_expense_submissions' : 'team_expenses',
    selected: { submission_ids: selectedIds.join(','), selected_count: selectedIds.length },
    filters: { period: periodQuery(period), scope: isMine ? 'submissions' : 'team' },
    loading: list.loading,
    guidance: GUIDANCE,
  }
  // `ExpenseSubmissionView` reports its own context, so the list passes an empty object while one
  // is open. The call itself can't be made conditional, because React needs the same hooks in each
  // render.
  usePanelAdapter(openId === null ? assistantContext : {})

  // The state above is kept, so that the user returns to the same page of the list.
  if (openId !== null)
    return (
      <ExpenseSubmissionView
        period={period}
        isMine={isMine}
        isOwner={isOwner}
        onWithdrawn={onWithdrawn}
        id={openId}
      />
    )
  // Undefined while the rows still belong to the previous query, so that old totals and counts
  // don't appear under the new period. Code that reads it needs a fallback, such as 1 for the
  // number of pages. With 61 submissions and a page size of 30, the loaded value is 3 pages.
  const loadedPage = list.isPreviousData ? undefined : list.data?.lastResponse
  const title = isMine ? 'Sent to Finance' : 'Team submissions'
  // Totals and the overview export are for the team list only, and only if there is at least one
  // currency total. The export of selected rows passes their ids, whereas the overview export
  // passes none and so covers the whole period.
  return (
    <section className="qv-expense-team" aria-label={isMine ? 'Sent to Finance' : 'Team Expenses'}>
      {!isMine && (
        <>
          <HelpPopover expandsInPlace title="What’s included">
            <HintText>
              Account owner’s expenses plus submitted team expenses for this period. Personal staff
              expenses are included only after submission.
            </HintText>
          </HelpPopover>
          {loadedPage && loadedPage.totals.length > 0 && (
            <Section title="Team totals & categories" isCollapsedOnPhone toolGroup="expense">
              <CurrencyTotals totals={loadedPage.totals} />
            </Section>
          )}
        </>
      )}
      <h3>
        {title}
        {loadedPage && ` · ${loadedPage.submissionCount}`}
      </h3>
      <ListOrStatus
        loadState={list}
        count={list.items.length}
        empty={getEmptySubmissionsContent(isMine, isOwner)}
      >
        {submittedIds.length > 0 && (
          <SelectionBar
            selection={selection}
            visibleIds={submittedIds}
            allLabel="Select displayed submissions"
          />
        )}
        {selectedIds.length > 0 && (
          <>
            <TeamExpenseExportButtons
              title="Export selected"
              period={period}
              receiptScope={isMine ? 'personal' : 'team'}
              ids={selectedIds}
            />
            <HintText>
              Selected exports contain entire submissions, including any rows outside the selected
              period.
            </HintText>
          </>
        )}
        <List aria-label={title} aria-busy={list.isPreviousData || list.loadingMore}>
          {list.items.map((submission) => (
            <Row
              key={submission.id}
              data-qv-record={`submission ${submission.id}`}
              startContent={
                <input
                  type="checkbox"
                  aria-label={`Select ${submission.title} by ${submission.submitted_by_name}`}
                  checked={selection.has(submission.id)}
                  disabled={!isStillSubmitted(submission)}
                  onChange={() => selection.toggle(submission.id)}
                />
              }
              title={submission.title}
              note={describeSubmission(submission)}
              endContent={submission.totals.map(({ currency, total_minor }) => (
                <div key={currency}>{formatCentsWithCurrency(total_minor, currency)}</div>
              ))}
              onOpen={() => onOpen(submission.id)}
            />
          ))}
        </List>
        <Pagination
          page={list.page}
          pages={loadedPage?.pages ?? 1}
          label={title}
          disabled={list.loadingMore}
          onChange={list.goTo}
        />
      </ListOrStatus>
      {!isMine && loadedPage && loadedPage.totals.length > 0 && (
        <TeamExpenseExportButtons
          title="Export team overview"
          period={period}
          receiptScope="team"
        />
      )}
    </section>
  )
}

/**
 * The status is named only if it differs from "submitted". Otherwise the last part is `false`,
 * which the filter drops together with empty strings, so that no separator is left dangling.
 */
const describeSubmission = ({ submitted_by_name, submitted_at, entry_count, status }: Submission) =>
  [
    submitted_by_name,
    formatDateTime(submitted_at),
    formatCountWithNoun(entry_count, 'expense'),
    !isStillSubmitted({ status }) && titleCaseKey(status),
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * `isOwner` matters only for the user's own list, since the text for the team is the same for
 * everyone. `as const` keeps the icon's type as the literal 'money' instead of widening it to
 * `string`.
 */
function getEmptySubmissionsContent(isMine: boolean, isOwner: boolean) {
  if (!isMine)
    return {
      icon: 'money' as const,
      title: 'Ready for your team’s expenses',
      text: 'Team members can select their expenses and submit them to Finance. Each submission keeps the sender, date and expense details together.',
    }
  return {
    icon: 'money' as const,
    title: 'Your submitted expenses will appear here',
    text: isOwner
      ? 'Your expenses are already included automatically in Team Expenses. Any submissions made before this change remain available here.'
      : 'Select expense rows in All Expenses, choose Submit to Finance, then review and confirm. Your submissions will appear in this tab.',
  }
}
