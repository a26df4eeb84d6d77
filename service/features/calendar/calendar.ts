import { JOBS } from '../../company/company.ts'
import type { World } from '../../world/world.ts'
import projects from '../projects/projects.ts'
import { SAMPLE_BOOKING, createCrewEvents, OWN_EVENTS } from './sample.ts'

export interface WorkspaceCalendar {
  id: number
  name: string
  calendar_type: 'personal' | 'work' | 'company' | 'goal' | 'plan' | 'project'
  color: string
  project_id: number | null
  /** The goal or plan that the calendar belongs to. */
  link_id: string | null
}

/** A stored event. A repeating event is a single record. */
export interface StoredEvent {
  id: number
  revision: number
  calendar_id: number
  summary: string
  /**
   * Start and end of the event, as ISO times or, for all-day events, as dates. The `end` of an
   * all-day event is the day after its last day.
   */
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
  /** Start dates of the canceled occurrences of a repeating event. */
  cancelled: string[]
  booking_id: number | null
  /**
   * Key that the app creates each time the event form is opened, and sends with every save. If a
   * response is lost and the user saves again, it identifies the event that was already saved.
   */
  request_key: string | null
}

/** A meeting that a customer chose on the booking page. */
export interface Booking {
  id: number
  title: string
  /** Start of the meeting in UTC, without an offset. */
  starts_at: string
  status: 'confirmed' | 'cancelled'
  sync_state: 'none' | 'pending' | 'synced'
  notification_state: 'pending' | 'sent'
  manage_url: string
  revision: number
}

/**
 * The company's own calendars. `calendarWorkspace.ts` combines them with the calendars of connected
 * accounts, and contains the endpoints for the app.
 */
export default function calendar(world: World) {
  const harborStreet = world
    .use(projects)
    .all()
    .find(({ project_name }) => project_name === JOBS[0].name)
  const calendars = world.table<WorkspaceCalendar>({
    item: 'calendar',
    blank: { calendar_type: 'work', color: '#ed7b20', project_id: null, link_id: null },
  })
  const crew = calendars.add({ name: 'Crew', calendar_type: 'company', color: '#3d7ea6' })
  const own = calendars.add({ name: 'Maya', calendar_type: 'personal' })
  if (harborStreet)
    calendars.add({
      name: harborStreet.project_name,
      calendar_type: 'project',
      color: '#4f8a5b',
      project_id: harborStreet.id,
    })

  const bookings = world.table<Booking>({
    item: 'booking',
    blank: { status: 'confirmed', sync_state: 'pending', notification_state: 'sent', revision: 1 },
  })
  const { id: booking_id } = bookings.add({
    title: SAMPLE_BOOKING.title,
    starts_at: SAMPLE_BOOKING.start.replace('Z', ''),
    manage_url: 'https://brightwater.example/bookings/dana',
  })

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
      cancelled: [],
      booking_id: null,
      request_key: null,
    },
    sample: [
      ...createCrewEvents(harborStreet ? String(harborStreet.id) : null).map((event) => ({
        ...event,
        calendar_id: crew.id,
      })),
      ...OWN_EVENTS.map((event) => ({ ...event, calendar_id: own.id })),
      {
        calendar_id: own.id,
        summary: SAMPLE_BOOKING.title,
        start: SAMPLE_BOOKING.start,
        end: SAMPLE_BOOKING.end,
        location: SAMPLE_BOOKING.location,
        booking_id,
      },
    ],
  })
  return { calendars, events, bookings, own }
}
