/*
 * Serves the workflow features: admin panel data, switching workflows on and off, briefings,
 * handling waiting emails on demand, subscribers and logs. Email workflows are rows in a table,
 * while briefings and voicemail alerts sit in a separate map that holds just their subscribers;
 * the subscriber endpoints find both by slug. Running now turns the waiting email of each active
 * workflow into a log entry and a service request. The table itself is returned with
 * `setWorkflowActive` added, so other features can read and switch workflows.
 */
import { formatCountWithNoun } from '../../../src/lib/text.ts'
import { getIsoTimeMinutesAgo, formatLocalSqlDateTime } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import messages from '../chat/notifications.ts'
import dailyTasks from '../daily-tasks/tasks.ts'
import serviceRequests, { type ServiceRequest } from '../service-requests/requests.ts'
import requestSettings from '../service-requests/settings.ts'
import people from '../users/people.ts'
import {
  createWorkflowLogForNewEmail,
  toCompletedWorkflowLog,
  PROCESSES,
  type Process,
} from './sample.ts'

const INTAKE = 'quorvin+brightwater@intake.quorvin.example'
const LABELS: Record<string, string> = {
  google: 'Google Calendar',
  outlook: 'Outlook Calendar',
  jobnimbus: 'JobNimbus',
  trello: 'Trello',
  jira: 'Jira',
  asana: 'Asana',
  hubspot: 'HubSpot',
  zoho: 'Zoho CRM',
  jobber: 'Jobber',
}
const KINDS = ['crm', 'calendar', 'ticketing'] as const
/** For each workflow, the type of the service request that it creates from an email. */
const REQUESTS: Record<string, ServiceRequest['request_type']> = {
  'estimate-request': 'quote',
  'meeting-request': 'appointment',
  'tech-support': 'support',
}
/**
 * Workflows that the app displays separately from the list, because they run at certain times or
 * handle voicemail.
 */
const SPECIAL_WORKFLOWS = ['morning-briefing', 'afternoon-briefing', 'voicemail-alerts']

/**
 * Endpoints for workflows: automated processes that are triggered by emails or run at certain
 * times.
 */
export default function workflows(world: World) {
  const { getTeam } = world.use(people)
  const processes = world.table<Process>({
    item: 'workflow',
    sample: PROCESSES,
    // Each call makes new arrays, which a single shared object would not. Samples such as the
    // catch-all leave these fields out and depend on the defaults.
    blank: () => ({ words: [], roles: [], user_ids: [], logs: [] }),
  })
  /** One minute after the service has started, complete the sample runs that are in progress. */
  world.job(60_000, () => {
    for (const { id, logs } of processes.all())
      processes.change(id, {
        logs: logs.map((run) => (run.status === 'running' ? toCompletedWorkflowLog(run) : run)),
      })
  })
  const specialWorkflows = new Map(
    SPECIAL_WORKFLOWS.map((slug) => [slug, { roles: ['admin'], user_ids: [] as number[] }]),
  )
  /**
   * Ids of workflows that have already handled their sample email. At startup, one unhandled email
   * is waiting for each workflow.
   */
  const caughtUp = new Set<number>()
  // ISO times of the last briefings, starting at 5 and 20 hours ago. They are formatted only when
  // read.
  const sent = { morning: getIsoTimeMinutesAgo(5 * 60), afternoon: getIsoTimeMinutesAgo(20 * 60) }
  const requireAdmin = () => {
    if (!isAdmin(world.use(session))) throw refuse(403, 'Only administrators can manage workflows.')
  }

  const getIntegrationStatus = (kind: (typeof KINDS)[number]) => {
    const { provider, target_name, configured } = world.use(requestSettings).getDestination(kind)
    return {
      provider,
      label: provider && (LABELS[provider] ?? provider),
      target_name: target_name || null,
      status: configured ? 'ready' : 'not_selected',
      setup_action: 'destinations',
      action_label: 'Choose',
    }
  }
  // Ids that match no one in the team are left out here, though the workflow still stores them.
  const getWorkflowSubscribers = ({ roles, user_ids }: Pick<Process, 'roles' | 'user_ids'>) => ({
    roles,
    users: getTeam()
      .filter(({ id }) => user_ids.includes(id))
      .map(({ id, name }) => ({ id, name })),
  })
  // Goes through the team instead of adding up the lists, so someone who matches by both role and
  // id counts once, and a former member not at all.
  const countWorkflowRecipients = ({ roles, user_ids }: Process) =>
    getTeam().filter(({ id, role }) => roles.includes(role) || user_ids.includes(id)).length

  world.on('GET /api/admin/workflows/data', () => {
    requireAdmin()
    // Has the same text format as `started_at`, so the filter below can compare the two as
    // strings.
    const weekAgo = formatLocalSqlDateTime(getIsoTimeMinutesAgo(7 * 1440))
    const getBriefingStatus = (kind: keyof typeof sent) => ({
      subscribers: getWorkflowSubscribers(specialWorkflows.get(`${kind}-briefing`)!),
      total_7d: 5,
      completed_7d: 5,
      last_sent_at: formatLocalSqlDateTime(sent[kind]),
    })
    return {
      workflows: processes.all().map((process) => {
        // At startup the estimate workflow has 16 runs in this week: the running one, the failed
        // one and 14 generated ones, aged 20 to 163 hours. The next, at 174 hours, is beyond the
        // limit of 168.
        const week = process.logs.filter(({ started_at }) => started_at > weekAgo)
        const countRecentLogs = (test: (log: Process['logs'][number]) => unknown) =>
          week.filter(test).length
        return {
          id: process.id,
          slug: process.slug,
          name: process.name,
          description: process.description,
          trigger_type: 'email',
          trigger_config: { inbox: INTAKE, subject_contains: process.words },
          is_active: process.is_active,
          steps: process.steps,
          subscribers: getWorkflowSubscribers(process),
          eligible_recipients: countWorkflowRecipients(process),
          stats: {
            total_runs: week.length,
            completed: countRecentLogs(({ status }) => status === 'completed'),
            failed: countRecentLogs(({ status }) => status === 'failed'),
            leads_created: countRecentLogs((log) => log.lead_created_id),
            emails_sent: countRecentLogs((log) => log.email_sent),
          },
          recent_logs: process.logs.slice(0, 3),
        }
      }),
      sources: Object.fromEntries(KINDS.map((kind) => [kind, getIntegrationStatus(kind)])),
      intake: { address: INTAKE },
      personal_calendar_ready: true,
      personal_calendar: 'Maya (Google Calendar)',
      briefings: {
        morning: getBriefingStatus('morning'),
        afternoon: getBriefingStatus('afternoon'),
      },
      voicemail: {
        ready: true,
        subscribers: getWorkflowSubscribers(specialWorkflows.get('voicemail-alerts')!),
        stats: { total: 9, new_lead: 2, client_call: 4, support_request: 1, spam_sales: 2 },
      },
    }
  })
  // Checks for an administrator itself, because the assistant calls it without going through the
  // endpoint.
  function setWorkflowActive(id: unknown, is_active: boolean): Process {
    requireAdmin()
    // Turning off needs no recipients. The tech support sample has no roles or users, so turning
    // it on is refused until someone is chosen.
    if (is_active && countWorkflowRecipients(processes.get(id)) === 0)
      throw refuse(422, 'Choose who receives it before you turn it on.')
    return processes.change(id, { is_active })
  }
  world.on('POST /admin/workflows/:id/toggle', ({ params, json }) => {
    const { is_active = false } = json<Process>()
    return { success: true, is_active: setWorkflowActive(params.id, is_active).is_active }
  })
  const sendOpenTasksBriefing = (kind: keyof typeof sent) => {
    const openTasks = world
      .use(dailyTasks)
      .all()
      .filter((task) => !task.completed_at)
    // At most three titles, each on its own line; with no open tasks the message ends after the
    // count.
    const first = openTasks.slice(0, 3).map(({ title }) => `\n• ${title}`)
    const count = formatCountWithNoun(openTasks.length, 'open task')
    world.use(messages).notify(`Your ${kind} briefing: ${count}.${first.join('')}`)
  }
  for (const [address, kind] of [
    ['run-briefing', 'morning'],
    ['run-afternoon-briefing', 'afternoon'],
  ] as const)
    world.on(`POST /admin/workflows/${address}`, () => {
      requireAdmin()
      // The time moves even if the current user is not a recipient; the notification is sent only
      // if their role or id matches.
      sent[kind] = new Date().toISOString()
      const { roles, user_ids } = specialWorkflows.get(`${kind}-briefing`)!
      const { role, user } = world.use(session)
      if (roles.includes(role ?? '') || user_ids.includes(user.id)) sendOpenTasksBriefing(kind)
      return { success: true, message: 'The briefing was sent to all recipients.' }
    })
  world.on('POST /admin/workflows/run-now', () => {
    requireAdmin()
    // Workflows that are off stay pending, so their email waits for a run after they are turned
    // on. With the four samples unchanged, the first run checks 4 and matches 2, and the second
    // checks 2 and matches 0.
    const pendingWorkflows = processes.all().filter(({ id }) => !caughtUp.has(id))
    const activeWorkflows = pendingWorkflows.filter(({ is_active }) => is_active)
    for (const process of activeWorkflows) {
      const { id, logs } = process
      caughtUp.add(id)
      // The new id also picks the sample sender. An estimate run gets the subject “Please call me:
      // estimate” and creates a `quote` request; a slug without an entry in `REQUESTS` gives
      // `general_inquiry`.
      const run = createWorkflowLogForNewEmail(world.nextId(), process)
      world.use(serviceRequests).add({
        request_type: REQUESTS[process.slug] ?? 'general_inquiry',
        subject: run.subject,
        source: 'email',
        client_name: run.from_name,
        client_email: run.from,
      })
      // The new run goes first, since the panel and the assistant take the start of the list as
      // the latest.
      processes.change(id, { logs: [run, ...logs] })
    }
    const { length: executed } = activeWorkflows
    return {
      success: true,
      results: { checked: pendingWorkflows.length, matched: executed, executed },
    }
  })

  // Looks in the map first, then in the table. Only a table row has an `id`, which is how the
  // caller that saves subscribers tells the two apart.
  const getWorkflowOrThrow = (slug: string) => {
    const existing =
      specialWorkflows.get(slug) ?? processes.all().find((process) => process.slug === slug)
    if (!existing) throw refuse(404, 'This workflow no longer exists.')
    return existing
  }
  world.on('GET /api/workflows/:slug/subscribers', ({ params }) => {
    const { roles, user_ids } = getWorkflowOrThrow(params.slug)
    return {
      eligible_users: getTeam().map(({ id, name, email, role }) => ({ id, name, email, role })),
      subscribers: [
        ...user_ids.map((user_id) => ({ user_id })),
        ...roles.map((role) => ({ role })),
      ],
    }
  })
  world.on('POST /api/workflows/:slug/subscribers', ({ params, json }) => {
    requireAdmin()
    // Both lists are replaced as a whole, and a list left out of the request becomes empty.
    const { user_ids = [], roles = [] } = json<Process>()
    // Refuses an unknown slug before anything is stored, so the map gains no new keys.
    const workflow = getWorkflowOrThrow(params.slug)
    if ('id' in workflow) processes.change(workflow.id, { user_ids, roles })
    else specialWorkflows.set(params.slug, { user_ids, roles })
  })
  world.on('GET /api/admin/workflows/:id/logs', ({ params, query }) => {
    requireAdmin()
    const process = processes.get(params.id)
    const { rows, pagination } = paginate(process.logs, query, 20)
    return {
      workflow: { name: process.name },
      logs: rows,
      pagination: {
        page: pagination.page,
        total_pages: pagination.last_page,
        total: pagination.total,
      },
    }
  })
  // Adds the method to the table object itself. Callers that use the table's own `change` bypass
  // the checks in `setWorkflowActive`.
  return Object.assign(processes, { setWorkflowActive })
}
