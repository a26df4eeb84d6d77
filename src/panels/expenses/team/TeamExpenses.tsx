/*
 * Shows submissions page by page, for the user alone or for the whole team, with checkboxes that
 * collect ids for an export. Each render first runs the hooks for the list, the selection and the
 * assistant, and only then decides between the list and a single open submission. Totals, count
 * and number of pages all come from the last response and are left out while the list is outdated.
 */
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { usePagedList, useSelection } from '../../../kit/data/index.ts'
import {
  HelpPopover,
  Hint,
  List,
  ListStates,
  Pager,
  Row,
  Section,
  SelectionBar,
} from '../../../kit/ui/index.ts'
import type { Period } from '../../../lib/period.ts'
import { plural, titleCaseKey } from '../../../lib/text.ts'
import { formatMoment } from '../../../lib/time.ts'
import { periodQuery } from '../expenses.ts'
import {
  formatMinor,
  GUIDANCE,
  isActive,
  loadSubmissions,
  type Submission,
  type SubmissionId,
} from './team.ts'
import { SubmissionView } from './SubmissionView.tsx'
import { TeamExports } from './TeamExports.tsx'
import { Totals } from './Totals.tsx'

interface TeamExpensesProps {
  period: Period
  /** What the user has sent, in place of what all have. */
  mine: boolean
  /**
   * Not used for loading; it picks the text for an empty list and is handed to `SubmissionView`.
   */
  owner: boolean
  /** The submission that is looked at; meanwhile the list keeps its page. */
  openId: SubmissionId | null
  onOpen: (id: SubmissionId) => void
  /**
   * Handed on unchanged to `SubmissionView`; nothing in the list calls it.
   */
  onWithdrawn: () => void
}

/** What was submitted to Finance. */
export function TeamExpenses(props: TeamExpensesProps) {
  const { period, mine, owner, openId, onOpen, onWithdrawn } = props
  // `mine` and both ends of the period are in the key as well as in the request. If the request
  // gets another input, the key needs it too, or results for different inputs would share one key.
  const list = usePagedList(
    ['submissions', mine, period.start, period.end],
    (page, signal) => loadSubmissions(period, mine, page, signal),
    { when: openId === null, keepOld: true, reloadOn: ['budget'] },
  )

  // Only rows that pass `isActive` are offered for selection. The same check disables the other
  // checkboxes below, so the two must stay in step.
  const active = list.items.filter(isActive).map(({ id }) => id)
  // Before the first data arrives, `shown` is undefined instead of an empty array.
  const selection = useSelection({ shown: list.data && active, disabled: list.outdated })
  const { ids: chosen } = selection
  // The ids are joined into one string, so 4 and 6 become "4,6" with a count of 2. The view and
  // the scope both follow `mine`.
  const facts = {
    view: mine ? 'my_expense_submissions' : 'team_expenses',
    selected: { submission_ids: chosen.join(','), selected_count: chosen.length },
    filters: { period: periodQuery(period), scope: mine ? 'submissions' : 'team' },
    loading: list.loading,
    guidance: GUIDANCE,
  }
  // With a submission open, an empty object replaces the facts about the list, so its selection
  // isn't reported as what is on screen.
  usePanelAdapter(openId === null ? facts : {})
  // This return has to stay below the hooks. Placed above them, it would change how many hooks run
  // when `openId` switches between null and an id, and React doesn't allow that.
  if (openId !== null)
    return <SubmissionView {...{ period, mine, owner, onWithdrawn }} id={openId} />
  // While the list is outdated this is undefined, although the old rows remain visible and are
  // marked busy. The heading then loses its count, the team totals disappear and the pager falls
  // back to 1 page.
  const answer = list.outdated ? undefined : list.data?.last
  const title = mine ? 'Sent to Finance' : 'Team submissions'
  // There are two separate exports: one for the chosen ids, shown as soon as at least one is
  // chosen, and one without ids for the team overview, which needs at least one total. The user's
  // own list has only the first.
  return (
    <section className="qv-expense-team" aria-label={mine ? 'Sent to Finance' : 'Team Expenses'}>
      {!mine && (
        <>
          <HelpPopover folds title="What’s included">
            <Hint>
              Account owner’s expenses plus submitted team expenses for this period. Personal staff
              expenses are included only after submission.
            </Hint>
          </HelpPopover>
          {answer && answer.totals.length > 0 && (
            <>
              <Section title="Team totals & categories" bare family="expense">
                <Totals totals={answer.totals} />
              </Section>
            </>
          )}
        </>
      )}
      <h3>
        {title}
        {answer && ` · ${answer.total}`}
      </h3>
      <ListStates load={list} count={list.items.length} empty={emptyWords(mine, owner)}>
        {active.length > 0 && (
          <SelectionBar
            selection={selection}
            all={active}
            allLabel="Select displayed submissions"
          />
        )}
        {chosen.length > 0 && (
          <>
            <TeamExports title="Export selected" period={period} mine={mine} ids={chosen} />
            <Hint>
              Selected exports contain entire submissions, including any rows outside the selected
              period.
            </Hint>
          </>
        )}
        <List aria-label={title} aria-busy={list.outdated || list.loadingMore}>
          {list.items.map((submission) => (
            <Row
              key={submission.id}
              data-qv-record={`submission ${submission.id}`}
              lead={
                <input
                  type="checkbox"
                  aria-label={`Select ${submission.title} by ${submission.submitted_by_name}`}
                  checked={selection.has(submission.id)}
                  disabled={!isActive(submission)}
                  onChange={() => selection.toggle(submission.id)}
                />
              }
              title={submission.title}
              note={noteOf(submission)}
              end={submission.totals.map(({ currency, total_minor }) => (
                <div key={currency}>{formatMinor(total_minor, currency)}</div>
              ))}
              onOpen={() => onOpen(submission.id)}
            />
          ))}
        </List>
        <Pager
          page={list.page}
          pages={answer?.pages ?? 1}
          label={title}
          disabled={list.loadingMore}
          onChange={list.goTo}
        />
      </ListStates>
      {!mine && answer && answer.totals.length > 0 && (
        <TeamExports title="Export team overview" period={period} mine={false} />
      )}
    </section>
  )
}

/**
 * For an active submission the last entry is `false` and is filtered out before joining, so three
 * filled parts give two separators. An inactive one gets its status as a fourth part.
 */
const noteOf = ({ submitted_by_name, submitted_at, entry_count, status }: Submission) =>
  [
    submitted_by_name,
    formatMoment(submitted_at),
    plural(entry_count, 'expense'),
    !isActive({ status }) && titleCaseKey(status),
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * The team's text is returned first and ignores `owner`. Only for the user's own list does it
 * matter whether expenses are included automatically or have to be submitted.
 */
function emptyWords(mine: boolean, owner: boolean) {
  if (!mine)
    return {
      icon: 'money' as const,
      title: 'Ready for your team’s expenses',
      text: 'Team members can select their expenses and submit them to Finance. Each submission keeps the sender, date and expense details together.',
    }
  return {
    icon: 'money' as const,
    title: 'Your submitted expenses will appear here',
    text: owner
      ? 'Your expenses are already included automatically in Team Expenses. Any submissions made before this change remain available here.'
      : 'Select expense rows in All Expenses, choose Submit to Finance, then review and confirm. Your submissions will appear in this tab.',
  }
}
