/*
 * Lets users send copies of their expenses to Finance, and lets the account owner list, total and
 * export what was sent. Submitting takes the user's own expenses, adds their receipt ids and
 * stores the result in the `submissions` table, which the team's lists, details and exports read.
 * Single submissions are guarded by `getReadableSubmission`, the whole team's expenses by
 * `isFinanceUser`. Those combine the owner's current expenses with the copies in submissions that
 * weren't withdrawn. Setup also adds sample submissions, which needs the expenses and receipts
 * features to be in use already.
 */
import { formatCountWithNoun } from '../../../src/lib/text.ts'
import { OWNER, PEOPLE } from '../../company/company.ts'
import { dateTimeFromNow, getIsoTimeMinutesAgo } from '../../company/dates.ts'
import { createPdf } from '../../company/pdf.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAccountOwner } from '../app/session.ts'
import people from '../users/people.ts'
import expenses, {
  ALL,
  createExpensesCsvFile,
  getRequestedDateRange,
  isExpense,
  formatExpenseList,
  sumAmounts,
  sumExpensesByCategory,
  type Days,
  type Expense,
} from './expenses.ts'
import receipts from './receipts.ts'

/**
 * A group of expenses that a user has submitted to Finance. It contains a copy of the expenses,
 * which doesn't change if the user edits them later.
 */
interface Submission {
  id: number
  user_id: number
  title: string
  submitted_at: string
  status: 'submitted' | 'withdrawn'
  entries: (Expense & { receipt_ids: number[] })[]
}

interface Exported {
  format: string
  scope: string
  ids: number[]
  submission_ids: number[]
}

const PAGE_SIZE = 30
const [, tom] = PEOPLE
const noor = PEOPLE[5]

export default function team(world: World) {
  const currentSession = world.use(session)
  const { getOwnExpenses, createDownloadLink } = world.use(expenses)
  const { getReceiptIds, createExport } = world.use(receipts)
  const isFinanceUser = () => isAccountOwner(currentSession)
  const submissions = world.table<Submission>({
    item: 'submission',
    // A function, so the user and the time are read when it is called. The submit endpoint relies
    // on this and passes just a title and entries.
    blank: () => ({
      user_id: currentSession.user.id,
      status: 'submitted',
      submitted_at: formatSqlDateTime(new Date().toISOString()),
    }),
    // The times have a fixed width with the largest unit first, so comparing them as text sorts by
    // time, newest first. Submissions from the same second are ordered by id, the higher one
    // first.
    sort: (a, b) => b.submitted_at.localeCompare(a.submitted_at) || b.id - a.id,
  })
  // The spread makes a new object per expense, so replacing a field of the original later leaves
  // the submission as it was. A missing currency is stored as USD at this point.
  const toExpenseWithReceiptIds = (entry: Expense) => ({
    ...entry,
    currency: entry.currency ?? 'USD',
    receipt_ids: getReceiptIds(entry.id),
  })
  // The end index is exclusive: 0 and 2 take the first two expenses, counted after income has been
  // filtered out.
  const addSampleExpenseSubmission = (
    user_id: number,
    title: string,
    time: string,
    firstExpenseIndex: number,
    endExpenseIndex: number,
  ) =>
    submissions.add({
      user_id,
      title,
      submitted_at: formatSqlDateTime(time),
      entries: getOwnExpenses(ALL, user_id)
        .filter(isExpense)
        .slice(firstExpenseIndex, endExpenseIndex)
        .map(toExpenseWithReceiptIds),
    })
  addSampleExpenseSubmission(tom.id, 'Oak Lane, this week', dateTimeFromNow(-1, '17:20'), 0, 2)
  addSampleExpenseSubmission(noor.id, 'Trade fair and office', getIsoTimeMinutesAgo(50), 0, 2)
  const first = addSampleExpenseSubmission(
    tom.id,
    'Oak Lane, first draft',
    dateTimeFromNow(-2, '17:20'),
    0,
    3,
  )
  submissions.change(first.id, { status: 'withdrawn' })

  const canReadSubmission = ({ user_id }: Submission) =>
    isFinanceUser() || user_id === currentSession.user.id
  // A submission of somebody else is refused as if it were gone, so the reply doesn't reveal that
  // it exists.
  const getReadableSubmission = (id: unknown) => {
    const submission = submissions.get(id)
    if (!canReadSubmission(submission)) throw refuse(404, 'This submission no longer exists.')
    return submission
  }
  // Both checks include the first and last day. `has` accepts a submission when a single expense
  // falls in the period, while `isWithin` judges one expense at a time, so a listed submission may
  // show totals that go beyond the period.
  const createExpensePeriodChecks = ({ start, end }: Days) => {
    const isExpenseInPeriod = ({ transaction_date: day }: Expense) => day >= start && day <= end
    return {
      isWithin: isExpenseInPeriod,
      has: ({ entries }: Submission) => entries.some(isExpenseInPeriod),
    }
  }
  const toSubmissionResponse = ({ entries, ...submission }: Submission) => ({
    ...submission,
    submitted_by_name: world.use(people).getName(submission.user_id) ?? 'Somebody',
    entry_count: entries.length,
    totals: getTotalsByCurrency(entries),
  })
  /** Returns the expenses of the company's owner, and all expenses that the team has submitted. */
  const getTeamExpenses = (days: Days) => [
    ...getOwnExpenses(days, OWNER.id)
      .filter(isExpense)
      .map((entry) => ({ ...entry, currency: entry.currency ?? 'USD' })),
    ...getSubmittedExpenses(
      submissions.all().filter(({ status }) => status === 'submitted'),
    ).filter(createExpensePeriodChecks(days).isWithin),
  ]

  world.on('GET /api/budget/team/access', () => ({
    enabled: currentSession.role !== 'client',
    can_view_team: isFinanceUser(),
    can_submit: currentSession.role !== 'client' && !isFinanceUser(),
    is_owner: isFinanceUser(),
  }))
  world.on('GET /api/budget/team', ({ query }) => {
    const days = getRequestedDateRange(query)
    const isMine = query.get('mine') === '1'
    if (!isMine && !isFinanceUser()) throw refuse(403, 'Only Finance can see the team’s expenses.')
    // Withdrawn submissions are listed too, but `getTeamExpenses` leaves them out, so the overall
    // totals can be lower than those of the listed rows together. `total` counts the matches
    // before paging.
    const matches = submissions
      .all()
      .filter(createExpensePeriodChecks(days).has)
      .filter(({ user_id }) => !isMine || user_id === currentSession.user.id)
    return {
      submissions: paginate(matches, query, PAGE_SIZE).rows.map(toSubmissionResponse),
      total: matches.length,
      totals: isMine ? [] : getTotalsByCurrency(getTeamExpenses(days)),
    }
  })
  world.on('POST /api/budget/team/submissions', ({ json }) => {
    const { ids = [], title } = json<{ ids: number[]; title: string }>()
    // Looks up the ids among the user's own expenses, so an id of somebody else isn't found and
    // makes the selection shorter than `ids`. If 2 of 3 ids are found, the length check below
    // refuses the whole request. A repeated id has the same effect.
    const selectedExpenses = getOwnExpenses(ALL).filter(({ id }) => ids.includes(id))
    if (isFinanceUser()) throw refuse(403, 'Your expenses are already part of the overview.')
    if (selectedExpenses.length === 0 || selectedExpenses.length < ids.length)
      throw refuse(422, 'One of these expenses no longer exists. Select the expenses again.')
    if (!selectedExpenses.every(isExpense)) throw refuse(422, 'Income cannot be submitted.')
    const count = formatCountWithNoun(selectedExpenses.length, 'expense')
    submissions.add({
      title: title?.trim() || count,
      entries: selectedExpenses.map(toExpenseWithReceiptIds),
    })
    return {
      success: true,
      message: `${count} ${selectedExpenses.length === 1 ? 'was' : 'were'} sent to Finance.`,
    }
  })
  world.on('GET /api/budget/team/submissions/:id', ({ params }) => {
    const submission = getReadableSubmission(params.id)
    return {
      submission: toSubmissionResponse(submission),
      totals: getTotalsByCurrency(submission.entries),
      entries: submission.entries,
      receipt_notice: 'Receipts can be opened while the submission is active.',
      can_withdraw: submission.status === 'submitted',
    }
  })
  world.on('POST /api/budget/team/submissions/:id/withdraw', ({ params }) => {
    submissions.change(getReadableSubmission(params.id).id, { status: 'withdrawn' })
  })
  /**
   * Returns the expenses that are exported: those of the selected submissions or, if none are
   * selected, those of the whole team.
   */
  const getExpensesBySubmissionOrDate = ({
    submission_ids,
    ...days
  }: Partial<Days & { submission_ids: number[] }>) => {
    // An empty array is truthy and gives an empty export, while a missing `submission_ids` leads
    // to the team's expenses, which need a Finance user. One unreadable submission refuses the
    // whole export.
    if (submission_ids) return getSubmittedExpenses(submission_ids.map(getReadableSubmission))
    if (!isFinanceUser()) throw refuse(403, 'Only Finance can see the team’s expenses.')
    return getTeamExpenses({ ...ALL, ...days })
  }
  world.on('POST /api/budget/receipts/export', ({ json }) => {
    const input = json<Days & Exported>()
    const { format = 'csv', scope, ids, ...chosen } = input
    // Sending `submission_ids` is enough to choose the team branch, even without a scope. `ids`
    // then narrows either list, and leaving it out keeps all listed expenses.
    const isOfTeam = scope === 'team' || chosen.submission_ids !== undefined
    const listed = isOfTeam
      ? getExpensesBySubmissionOrDate(chosen)
      : getOwnExpenses({ ...ALL, ...chosen }).filter(isExpense)
    return createExport(
      format,
      listed.filter(({ id }) => !ids || ids.includes(id)),
    )
  })
  world.on('POST /api/budget/team/export', ({ json }) => {
    const { format = 'csv', ...chosen } = json<Days & Exported>()
    const listed = getExpensesBySubmissionOrDate(chosen)
    const file =
      format === 'pdf'
        ? createPdf('team-expenses.pdf', formatExpenseList('Team expenses', listed))
        : createExpensesCsvFile('team-expenses.csv', listed)
    return { ...createDownloadLink(file), format, entries: listed.length }
  })
}

/** Formats a time like the service does: "2026-12-22 16:20:00". */
const formatSqlDateTime = (time: string) => time.slice(0, 19).replace('T', ' ')

/**
 * Returns the expenses of several submissions. An expense that was submitted twice is only included
 * once.
 */
function getSubmittedExpenses(submissions: readonly Submission[]) {
  const all = submissions.flatMap(({ entries }) => entries)
  // Keeps an expense at the position where its id occurs first. For the ids 4, 7, 4 the last one
  // has index 2, but `findIndex` gives 0, so it is dropped and the copy from the earlier
  // submission in the list wins.
  return all.filter(({ id }, index) => all.findIndex((other) => other.id === id) === index)
}

function getTotalsByCurrency(entries: readonly Expense[]) {
  const getCurrency = ({ currency }: Expense) => currency ?? 'unspecified'
  // A set keeps the order of first appearance, so currencies are listed as they turn up, and no
  // entries give an empty list. Amounts in different currencies are never added together.
  return [...new Set(entries.map(getCurrency))].map((currency) => {
    const currencyEntries = entries.filter((entry) => getCurrency(entry) === currency)
    // Rounding removes floating-point noise: a sum of 19.99 times 100 is 1998.9999999999998, which
    // becomes 1999.
    return {
      currency,
      total_minor: Math.round(sumAmounts(currencyEntries) * 100),
      count: currencyEntries.length,
      by_category: Object.fromEntries(
        sumExpensesByCategory(currencyEntries).map(([name, total]) => [
          name,
          Math.round(total * 100),
        ]),
      ),
    }
  })
}
