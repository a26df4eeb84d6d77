import { usePanelAdapter } from '../../../kit/context/index.ts'
import { usePagedList, useSelection } from '../../../kit/data/index.ts'
import {
  ExpenseSection,
  Hint,
  List,
  ListStates,
  Pager,
  PhoneHelp,
  Row,
  SelectionBar,
} from '../../../kit/ui/index.ts'
import type { Period } from '../../../lib/period.ts'
import { plural } from '../../../lib/text.ts'
import { formatMoment } from '../../../lib/time.ts'
import { periodQuery } from '../expenses.ts'
import {
  formatMinor,
  isActive,
  loadSubmissions,
  type CurrencyTotal,
  type Submission,
} from './team.ts'
import { TeamExports } from './TeamExports.tsx'

interface TeamExpensesProps {
  period: Period
  /** What the user has sent, in place of what all have. */
  mine: boolean
  owner: boolean
  onOpen: (id: number) => void
}

/** What was submitted to Finance. */
export function TeamExpenses({ period, mine, owner, onOpen }: TeamExpensesProps) {
  const list = usePagedList(
    ['submissions', mine, period.start, period.end],
    (page, signal) => loadSubmissions(period, mine, page, signal),
    { keepOld: true, news: ['budget'] },
  )

  const active = list.items.filter(isActive).map(({ id }) => id)
  const selection = useSelection({ shown: list.data && active, rests: list.outdated })
  const { ids: chosen } = selection
  usePanelAdapter({
    view: mine ? 'my_expense_submissions' : 'team_expenses',
    selected: { submission_ids: chosen.join(','), selected_count: chosen.length },
    filters: { period: periodQuery(period), scope: mine ? 'submissions' : 'team' },
    loading: list.loading,
    guidance: GUIDANCE,
  })
  const answer = list.outdated ? undefined : list.data?.last
  const title = mine ? 'Sent to Finance' : 'Team submissions'
  return (
    <section className="qv-expense-team" aria-label={mine ? 'Sent to Finance' : 'Team Expenses'}>
      {!mine && (
        <>
          <PhoneHelp title="What’s included">
            <Hint>
              Account owner’s expenses plus submitted team expenses for this period. Personal staff
              expenses are included only after submission.
            </Hint>
          </PhoneHelp>
          {answer && answer.totals.length > 0 && (
            <>
              <ExpenseSection title="Team totals & categories">
                <Totals totals={answer.totals} />
              </ExpenseSection>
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
        <List aria-label={title} aria-busy={list.outdated}>
          {list.items.map((submission) => (
            <Row
              key={submission.id}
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
          disabled={list.turning}
          onChange={list.goTo}
        />
      </ListStates>
      {!mine && answer && answer.totals.length > 0 && (
        <TeamExports title="Export team overview" period={period} mine={false} />
      )}
    </section>
  )
}

const noteOf = ({ submitted_by_name, submitted_at, entry_count, status }: Submission) =>
  [
    submitted_by_name,
    formatMoment(submitted_at),
    plural(entry_count, 'expense'),
    !isActive({ status }) && status,
  ]
    .filter(Boolean)
    .join(' · ')

/** Each currency by itself: nothing here converts them. */
export const Totals = ({ totals }: { totals: readonly CurrencyTotal[] }) => (
  <ul className="qv-expense-currencies">
    {totals.map(({ currency, total_minor, count, by_category }) => (
      <li key={currency} className="qv-shape-container">
        <strong>{formatMinor(total_minor, currency)}</strong>
        <small>{plural(count ?? 0, 'expense')}</small>
        {Object.entries(by_category)
          .toSorted(([, a], [, b]) => b - a)
          .map(([name, units]) => (
            <div key={name}>
              <span>{name}</span>
              <span>{formatMinor(units, currency)}</span>
              <i style={{ width: `${total_minor > 0 ? (units / total_minor) * 100 : 0}%` }} />
            </div>
          ))}
      </li>
    ))}
  </ul>
)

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

export const GUIDANCE =
  'Team data requires owner or Finance access. Personal submissions are private to the sender and Finance. Use budget reads with scope team or submissions and current period; never infer other staff private expenses.'
