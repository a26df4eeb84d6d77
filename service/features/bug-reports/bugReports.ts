import { getEmployeeEmail, PEOPLE } from '../../company/company.ts'
import { getIsoTimeMinutesAgo, formatLocalSqlDateTime } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import qaReviews from './qaReviews.ts'

interface BugReport {
  id: number
  title: string
  description: string
  steps_to_reproduce: string
  category: string
  severity: string
  status: string
  reporter_name: string
  reporter_email: string
  created_at: string
  current_model: string
  thread_id: number | null
  browser: string
  device: string
  screen_resolution: string
  admin_notes: string
  review_uuid: string | null
}

const SAMPLE_FAULTS = [
  ['The estimate shows last year’s prices', 'high', 'documents'],
  ['A reminder came an hour late', 'medium', 'reminders'],
  ['Photos are turned after the upload', 'low', 'files'],
  ['The voice stops in the middle of an answer', 'medium', 'voice'],
  ['An invoice was counted twice', 'critical', 'finance'],
] as const
const STATUSES = ['new', 'in_progress', 'resolved', 'closed', 'wont_fix']

/**
 * Endpoints for problems that users submit with "Report a Bug", and for the administrators who
 * handle them.
 */
export default function bugReports(world: World): Table<BugReport> {
  const currentSession = world.use(session)
  const reviews = world.use(qaReviews)
  const bugs = world.table<BugReport>({
    item: 'bug report',
    blank: () => ({
      status: 'new',
      created_at: formatLocalSqlDateTime(),
      admin_notes: '',
      review_uuid: null,
    }),
    sample: Array.from({ length: 45 }, (_, index) => {
      const [title, severity, category] = SAMPLE_FAULTS[index % SAMPLE_FAULTS.length]!
      const person = PEOPLE[index % 4]!
      return {
        ...{ title, severity, category },
        description: `${title}. It happened twice this week, always before noon.`,
        steps_to_reproduce: 'Open the tool.\nWait a minute.\nLook again.',
        status: index < 3 ? 'new' : STATUSES[index % STATUSES.length]!,
        reporter_name: person.name,
        reporter_email: getEmployeeEmail(person),
        created_at: formatLocalSqlDateTime(getIsoTimeMinutesAgo(90 + index * 900)),
        current_model: 'balanced',
        browser: 'Chrome 147',
        device: 'Desktop',
        screen_resolution: '1440x900',
        review_uuid: index === 0 ? reviews.done : index === 1 ? reviews.waiting : null,
      }
    }),
    sort: (a, b) => b.created_at.localeCompare(a.created_at),
  })
  const requireAdmin = () => {
    if (!isAdmin(currentSession)) throw refuse(403, 'Only administrators can read bug reports.')
  }

  world.on('POST /api/bug-reports', ({ json }) => {
    const { title, description, screen_size, ...report } = json<Record<string, string>>()
    if (!title || !description) throw refuse(422, 'Title and description are required.')
    const { id } = bugs.add({
      ...report,
      ...{ title, description, screen_resolution: screen_size ?? '' },
      reporter_name: currentSession.user.name,
    })
    return { success: true, id }
  })
  world.on('GET /api/admin/bug-reports/data', ({ query }) => {
    requireAdmin()
    const all = bugs.all()
    const createFieldFilter = (name: 'status' | 'severity') => (bug: BugReport) =>
      [null, 'all', bug[name]].includes(query.get(name))
    const matches = query.has('bug_id')
      ? all.filter(({ id }) => id === Number(query.get('bug_id')))
      : all.filter(createFieldFilter('status')).filter(createFieldFilter('severity'))
    const { rows, pagination } = paginate(matches, query, 20)
    const countBugs = (test: (bug: BugReport) => boolean) => all.filter(test).length
    return {
      generated_at: new Date().toISOString(),
      stats: {
        total: all.length,
        new: countBugs(({ status }) => status === 'new'),
        in_progress: countBugs(({ status }) => status === 'in_progress'),
        critical: countBugs(
          ({ severity, status }) =>
            severity === 'critical' && ['new', 'in_progress'].includes(status),
        ),
      },
      reports: rows.map(({ review_uuid, ...bug }) => ({
        ...bug,
        qa_review: review_uuid && reviews.find(review_uuid),
      })),
      pagination: {
        page: pagination.page,
        total_pages: pagination.last_page,
        total: pagination.total,
      },
    }
  })
  world.on('POST /api/admin/bug-reports/:id/update', ({ params, json }) => {
    requireAdmin()
    const { status = 'new', admin_notes = '' } = json<BugReport>()
    bugs.change(params.id, { status, admin_notes })
  })
  world.on('GET /api/admin/qa-review/reviews/report', ({ query }) => {
    requireAdmin()
    const findBugByReviewId = (reviewId: string) =>
      bugs.all().find(({ review_uuid }) => review_uuid === reviewId)
    return reviews.createReport(query, (uuid) => findBugByReviewId(uuid)?.id ?? null)
  })
  return bugs
}
