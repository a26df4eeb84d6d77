import { plural } from '../../../src/lib/text.ts'
import { OWNER, PEOPLE } from '../../company/company.ts'
import { daysFromNow, minutesAgo } from '../../company/dates.ts'
import { pdf } from '../../company/pdf.ts'
import { pageOf } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isOwner } from '../app/session.ts'
import people from '../users/people.ts'
import expenses, {
  ALL,
  csvOf,
  daysOf,
  isSpent,
  listOf,
  sumOf,
  totalsBy,
  type Days,
  type Expense,
} from './expenses.ts'
import receipts from './receipts.ts'

/** Expenses as they were when the user submitted them to Finance. */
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
  const facts = world.use(session)
  const { own, offer } = world.use(expenses)
  const { receiptsOf, exportOf } = world.use(receipts)
  const isFinance = () => isOwner(facts)
  const submissions = world.table<Submission>({
    item: 'submission',
    blank: () => ({
      user_id: facts.user.id,
      status: 'submitted',
      submitted_at: writtenTime(new Date().toISOString()),
    }),
    sort: (a, b) => b.submitted_at.localeCompare(a.submitted_at) || b.id - a.id,
  })
  const copy = (entry: Expense) => ({
    ...entry,
    currency: entry.currency ?? 'USD',
    receipt_ids: receiptsOf(entry.id),
  })
  const submit = (user_id: number, title: string, time: string, first: number, last: number) =>
    submissions.add({
      user_id,
      title,
      submitted_at: writtenTime(time),
      entries: own(ALL, user_id).filter(isSpent).slice(first, last).map(copy),
    })
  submit(tom.id, 'Oak Lane, this week', daysFromNow(-1, '17:20'), 0, 2)
  submit(noor.id, 'Trade fair and office', minutesAgo(50), 0, 2)
  const first = submit(tom.id, 'Oak Lane, first try', daysFromNow(-2, '17:20'), 0, 3)
  submissions.change(first.id, { status: 'withdrawn' })

  const mayRead = ({ user_id }: Submission) => isFinance() || user_id === facts.user.id
  const find = (id: unknown) => {
    const submission = submissions.get(id)
    if (!mayRead(submission)) throw refuse(404, 'This submission no longer exists.')
    return submission
  }
  const within = ({ start, end }: Days) => {
    const isWithin = ({ transaction_date: day }: Expense) => day >= start && day <= end
    return { isWithin, has: ({ entries }: Submission) => entries.some(isWithin) }
  }
  const recordOf = ({ entries, ...submission }: Submission) => ({
    ...submission,
    submitted_by_name: world.use(people).nameOf(submission.user_id) ?? 'Somebody',
    entry_count: entries.length,
    totals: totalsOf(entries),
  })
  /** The owner's own expenses, and everything that the team has submitted. */
  const overview = (days: Days) => [
    ...own(days, OWNER.id)
      .filter(isSpent)
      .map((entry) => ({ ...entry, currency: entry.currency ?? 'USD' })),
    ...entriesOf(submissions.all().filter(({ status }) => status === 'submitted')).filter(
      within(days).isWithin,
    ),
  ]

  world.on('GET /api/budget/team/access', () => ({
    enabled: facts.role !== 'client',
    can_view_team: isFinance(),
    can_submit: facts.role !== 'client' && !isFinance(),
    is_owner: isFinance(),
  }))
  world.on('GET /api/budget/team', ({ query }) => {
    const days = daysOf(query)
    const isMine = query.get('mine') === '1'
    if (!isMine && !isFinance()) throw refuse(403, 'Only Finance can see the team’s expenses.')
    const found = submissions
      .all()
      .filter(within(days).has)
      .filter(({ user_id }) => !isMine || user_id === facts.user.id)
    return {
      submissions: pageOf(found, query, PAGE_SIZE).rows.map(recordOf),
      total: found.length,
      totals: isMine ? [] : totalsOf(overview(days)),
    }
  })
  world.on('POST /api/budget/team/submissions', ({ json }) => {
    const { ids = [], title } = json<{ ids: number[]; title: string }>()
    const chosen = own(ALL).filter(({ id }) => ids.includes(id))
    if (isFinance()) throw refuse(403, 'Your expenses are already part of the overview.')
    if (chosen.length === 0 || chosen.length < ids.length)
      throw refuse(422, 'One of these expenses no longer exists. Select them again.')
    if (!chosen.every(isSpent)) throw refuse(422, 'Income cannot be submitted.')
    const count = plural(chosen.length, 'expense')
    submissions.add({ title: title?.trim() || count, entries: chosen.map(copy) })
    return {
      success: true,
      message: `${count} ${chosen.length === 1 ? 'was' : 'were'} sent to Finance.`,
    }
  })
  world.on('GET /api/budget/team/submissions/:id', ({ params }) => {
    const submission = find(params.id)
    return {
      submission: recordOf(submission),
      totals: totalsOf(submission.entries),
      entries: submission.entries,
      receipt_notice: 'Receipts can be opened while the submission is active.',
      can_withdraw: submission.status === 'submitted',
    }
  })
  world.on('POST /api/budget/team/submissions/:id/withdraw', ({ params }) => {
    submissions.change(find(params.id).id, { status: 'withdrawn' })
  })
  /** What an export for the team includes: whole submissions, or else the overview. */
  const covered = ({ submission_ids, ...days }: Partial<Days & { submission_ids: number[] }>) => {
    if (submission_ids) return entriesOf(submission_ids.map(find))
    if (!isFinance()) throw refuse(403, 'Only Finance can see the team’s expenses.')
    return overview({ ...ALL, ...days })
  }
  world.on('POST /api/budget/receipts/export', ({ json }) => {
    const input = json<Days & Exported>()
    const { format = 'csv', scope, ids, ...chosen } = input
    const isOfTeam = scope === 'team' || chosen.submission_ids !== undefined
    const listed = isOfTeam ? covered(chosen) : own({ ...ALL, ...chosen }).filter(isSpent)
    return exportOf(
      format,
      listed.filter(({ id }) => !ids || ids.includes(id)),
    )
  })
  world.on('POST /api/budget/team/export', ({ json }) => {
    const { format = 'csv', ...chosen } = json<Days & Exported>()
    const listed = covered(chosen)
    const file =
      format === 'pdf'
        ? pdf('team-expenses.pdf', listOf('Team expenses', listed))
        : csvOf('team-expenses.csv', listed)
    return { ...offer(file), format, entries: listed.length }
  })
}

/** "2026-12-22 16:20:00", the format in which the service sends times. */
const writtenTime = (time: string) => time.slice(0, 19).replace('T', ' ')

/** An expense that was submitted twice counts once, as it was in the first submission. */
function entriesOf(sent: readonly Submission[]) {
  const all = sent.flatMap(({ entries }) => entries)
  return all.filter(({ id }, index) => all.findIndex((other) => other.id === id) === index)
}

function totalsOf(entries: readonly Expense[]) {
  const code = ({ currency }: Expense) => currency ?? 'unspecified'
  return [...new Set(entries.map(code))].map((currency) => {
    const listed = entries.filter((entry) => code(entry) === currency)
    return {
      currency,
      total_minor: Math.round(sumOf(listed) * 100),
      count: listed.length,
      by_category: Object.fromEntries(
        totalsBy(listed).map(([name, total]) => [name, Math.round(total * 100)]),
      ),
    }
  })
}
