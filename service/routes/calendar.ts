import { CUSTOMERS, JOBS, SUPPLIERS } from '../company.ts'
import { dateFromNow, daysFromNow } from '../dates.ts'
import type { World } from '../world.ts'
import projects from './projects.ts'

export interface WorkspaceCalendar {
  id: number
  name: string
  calendar_type: 'personal' | 'work' | 'company' | 'goal' | 'plan' | 'project'
  color: string
  project_id: number | null
}

/** An event as it is stored. A repeating one is a single record. */
export interface StoredEvent {
  id: number
  revision: number
  calendar_id: number
  summary: string
  /** An instant, or for a whole day its date; `end` is then the day after the last. */
  start: string
  end: string
  isAllDay: boolean
  busy: boolean
  timezone: string
  location: string
  description: string
  recurrence: { frequency: 'daily' | 'weekly'; until: string } | null
  link_kind: 'project' | 'goal' | 'plan' | null
  link_id: string | null
}

/** The calendars of the company itself; those of its mailboxes are theirs. */
export default function calendar(world: World) {
  const harborStreet = world.use(projects).all()[0]
  const calendars = world.table<WorkspaceCalendar>({
    item: 'calendar',
    blank: { calendar_type: 'work', color: '#ed7b20', project_id: null },
  })
  const crew = calendars.add({ name: 'Crew', calendar_type: 'company', color: '#3d7ea6' })
  const own = calendars.add({ name: 'Maya', calendar_type: 'personal' })

  const events = world.table<StoredEvent>({
    item: 'event',
    revision: true,
    blank: {
      isAllDay: false,
      busy: true,
      timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
      location: '',
      description: '',
      recurrence: null,
      link_kind: null,
      link_id: null,
    },
    sample: [
      {
        calendar_id: crew.id,
        summary: JOBS[0].name,
        start: dateFromNow(3),
        end: dateFromNow(6),
        isAllDay: true,
        location: whitfield.address,
        link_kind: 'project',
        link_id: harborStreet ? String(harborStreet.id) : null,
      },
      {
        calendar_id: crew.id,
        summary: `Delivery from ${SUPPLIERS[0].company}`,
        start: dateFromNow(2),
        end: dateFromNow(3),
        isAllDay: true,
        busy: false,
      },
      {
        calendar_id: own.id,
        summary: `Visit ${milton.company}`,
        start: daysFromNow(1, '14:00'),
        end: daysFromNow(1, '15:00'),
        location: milton.address,
        description: 'Look at the gutters along the loading side.',
      },
    ],
  })
  return { calendars, events }
}

const [whitfield, milton] = CUSTOMERS
