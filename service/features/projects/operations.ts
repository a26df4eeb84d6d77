/*
 * Registers a dashboard section that sums up projects, requests, meetings, hours and client
 * companies. It only reads the tables of those features and stores nothing itself. The counting
 * happens inside the registered callback, so each call works with the current records.
 */
import { dateFromNow } from '../../company/dates.ts'
import type { World } from '../../world/world.ts'
import companies from '../companies/companies.ts'
import dashboard from '../home/dashboard.ts'
import meetings from '../meeting-notes/meetings.ts'
import serviceRequests, { isOpenInboxRequest } from '../service-requests/requests.ts'
import time from '../time-tracking/time.ts'
import projects from './projects.ts'

/** The operations section of the dashboard, with numbers from several features. */
export default function operations(world: World) {
  const jobs = world.use(projects)
  const requests = world.use(serviceRequests)
  const meetingTable = world.use(meetings)
  const entries = world.use(time)

  world.use(dashboard).registerSection('executive_operations', () => {
    const activeProjects = jobs.all().filter(({ status }) => status === 'active')
    const received = requests.all()
    // Takes the first meeting in the table's own order. Without meetings this is undefined, and so
    // is `latest` below.
    const [latest] = meetingTable.all()
    const clients = world
      .use(companies)
      .companies.all()
      .filter(({ relationship }) => relationship === 'client')
    // The strict comparison leaves out the day exactly seven days ago, so today and the six days
    // before it count. A sum of 7.75 hours is shown as 7.8.
    const hours = entries
      .all()
      .filter(({ work_date }) => work_date > dateFromNow(-7))
      .reduce((sum, entry) => sum + Number(entry.hours), 0)
    // `due_soon` has no lower limit, so it includes active projects whose due date has passed.
    // Projects without a due date don't count.
    return {
      projects: {
        active: activeProjects.length,
        due_soon: activeProjects.filter(({ due_date }) => due_date && due_date <= dateFromNow(14))
          .length,
        on_hold: jobs.all().filter(({ status }) => status === 'on_hold').length,
      },
      service_requests: {
        open: received.filter(isOpenInboxRequest).length,
        unread: received.filter((it) => !it.read_at && !it.is_spam && !it.is_archived).length,
      },
      meetings: {
        total: meetingTable.all().length,
        latest: latest && {
          title: latest.title,
          status: latest.status,
          meeting_date: latest.meeting_date,
        },
      },
      time: { hours_7_days: Math.round(hours * 10) / 10 },
      client_companies: clients.length,
      actions: {
        projects: true,
        client_companies: true,
        service_requests: true,
        meeting_notes: true,
        time_tracking: true,
        workflows: true,
      },
    }
  })
}
