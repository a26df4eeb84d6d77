import { getValidTimeZone, zonedDateKey } from '../../../src/lib/timeZones.ts'
import type {
  CalendarEventDraft,
  DraftIdentity,
  NewCalendar,
} from '../../../src/panels/calendar/calendarRecords.ts'
import { convertLocalTimeToDate } from '../../company/localTimes.ts'
import { throwIfRevisionIsStale } from '../../world/revisions.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import goals from '../goals/goals.ts'
import integrations from '../integrations/integrations.ts'
import plans from '../plans/plans.ts'
import projects from '../projects/projects.ts'
import calendar, { type StoredEvent, type WorkspaceCalendar } from './calendar.ts'
import { getEventOccurrences, type Occurrence } from './occurrences.ts'
import { REMOTE_EVENTS } from './sample.ts'

type Draft = CalendarEventDraft & DraftIdentity

/**
 * A calendar of the company or of a connected account, with the user's settings for it, such as
 * whether it is visible.
 */
interface Source {
  source_key: string
  name: string
  provider: string
  calendar_type?: string
  scope?: string
  visible: boolean
  conflicts: boolean
  can_edit: boolean
  available: boolean
  color: string
  events: Partial<StoredEvent>[]
  error?: string
}

type Span = Pick<Occurrence, 'from' | 'to'>

const DAY_MS = 86_400_000

/**
 * Combines all calendars: the company's own, one with the dates of its projects, and those of its
 * connected mailboxes.
 */
export default function calendarWorkspace(world: World) {
  const { calendars, events, bookings, own } = world.use(calendar)
  const { mailboxes } = world.use(integrations)
  const currentSession = world.use(session)
  const choices = new Map<string, { visible: boolean; conflicts: boolean }>()
  const destinations = new Map<string, { source_key: string; revision: number }>()
  let settings: Record<string, unknown> = {
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    default_calendar_id: own.id,
    booking_enabled: 1,
    booking_calendar_id: own.id,
    sync_source_key: null,
    duration_minutes: 30,
    buffer_minutes: 15,
    min_notice_minutes: 120,
    weekdays_json: '[1,2,3,4,5]',
    times_json: '["10:30","13:30","15:30"]',
  }
  const getTimeZone = () => getValidTimeZone(String(settings['timezone']))

  const canEditCalendar = (it: WorkspaceCalendar) =>
    it.calendar_type !== 'company' || isAdmin(currentSession)

  /**
   * State of the service's copy of the events in connected accounts. At startup, this copy is a day
   * old, until the first sync.
   */
  const remote = { syncedAt: new Date(Date.now() - DAY_MS).toISOString(), isCurrent: false }
  const markCalendarsAsSynced = () =>
    Object.assign(remote, { syncedAt: new Date().toISOString(), isCurrent: true })
  let syncJob: object | null = null

  function getCalendarSources(): Source[] {
    const native = calendars.all().map((it): Source => ({
      ...SOURCE_DEFAULTS,
      source_key: `qv:${it.id}`,
      name: it.name,
      provider: 'qv',
      calendar_type: it.calendar_type,
      scope: it.calendar_type,
      can_edit: canEditCalendar(it),
      color: it.color,
      events: events.all().filter((event) => event.calendar_id === it.id),
    }))
    const dates: Source = {
      ...SOURCE_DEFAULTS,
      source_key: 'local:projects',
      name: 'Project due dates',
      provider: 'local',
      conflicts: false,
      can_edit: false,
      events: world
        .use(projects)
        .all()
        .flatMap(({ id, project_name, due_date }) =>
          due_date ? [toAllDayEvent(due_date, { id, summary: `${project_name} is due` })] : [],
        ),
    }
    const connectedMailboxes = mailboxes
      .all()
      .filter(
        ({ status, capabilities }) => status === 'active' && capabilities.includes('calendar'),
      )
      .flatMap((account): Source[] => {
        const { uuid, provider, label, can_write, calendar_error: error } = account
        const shared = { ...SOURCE_DEFAULTS, provider, can_edit: can_write, events: [] }
        if (error)
          return [
            { ...shared, source_key: uuid, name: label, conflicts: false, available: false, error },
          ]
        return account.calendars.map(({ id, name, provider_default }) => ({
          ...shared,
          source_key: `${uuid}:${id}`,
          name: name === label ? label : `${label} · ${name}`,
          visible: provider_default,
          events: (REMOTE_EVENTS[name] ?? []).map((event, index) => ({ ...event, id: index + 1 })),
        }))
      })
    return [...native, dates, ...connectedMailboxes].map((source) => ({
      ...source,
      ...choices.get(source.source_key),
    }))
  }

  /** Returns the events of a calendar within a time span, as they are sent to the app. */
  const getCalendarSourceOccurrences = ({ events: stored, ...source }: Source, span: Span) =>
    stored.flatMap((event) => {
      const complete = { ...NO_EVENT, timezone: getTimeZone(), ...event } as StoredEvent
      const home = source.provider === 'qv' ? calendars.get(complete.calendar_id) : null
      const { cancelled, request_key, ...sent } = complete
      return getEventOccurrences(complete, getTimeZone(), span).map(
        ({ day, from, to, ...times }) => ({
          ...sent,
          ...times,
          from,
          to,
          key: `${source.source_key}:${event.id}:${day}`,
          occurrence: complete.recurrence ? day : null,
          series_start: complete.recurrence ? complete.start : null,
          series_end: complete.recurrence ? complete.end : null,
          calendar_name: source.name,
          source_key: source.source_key,
          provider: source.provider,
          color: source.color,
          scope: source.scope ?? 'personal',
          project_id: home?.project_id ?? null,
          can_edit: home !== null && canEditCalendar(home),
          webLink: home ? null : `https://calendar.example/event/${event.id}`,
        }),
      )
    })

  function getCalendarSyncStatus({ source_key, name, provider, error }: Source) {
    const isOwn = provider === 'qv' || provider === 'local'
    const isCurrent = isOwn || remote.isCurrent
    return {
      source_key,
      name,
      complete: !error,
      stale: !isCurrent && !error,
      synced_at: isOwn || error ? null : remote.syncedAt,
      refresh_pending: !isCurrent && !error,
      message: error?.split(' Reference')[0] ?? '',
      reference: error?.split('Reference: ')[1] ?? '',
      http_status: error ? 403 : null,
    }
  }

  world.on('GET /api/calendar-workspace', () => ({
    timezone: settings['timezone'],
    calendars: calendars.all().map((it) => ({ ...it, can_edit: canEditCalendar(it) })),
    settings,
    projects: world
      .use(projects)
      .all()
      .map(({ id, project_name: name, status }) => ({ id, name, can_edit: status === 'active' })),
    goals: world
      .use(goals)
      .all()
      .filter(({ status }) => status === 'active')
      .map(({ id, title }) => ({ id, title })),
    plans: world
      .use(plans)
      .all()
      .map(({ id, name }) => ({ id, name })),
    connections: mailboxes
      .all()
      .filter(
        (it) => it.status === 'active' && it.can_write && it.capabilities.includes('calendar'),
      )
      .map(({ uuid, provider, label, email_address }) => ({
        uuid,
        provider,
        label,
        email_address,
      })),
    can_manage_company: isAdmin(currentSession),
    booking_url: 'https://brightwater.example/book/maya',
  }))

  world.on('GET /api/calendar-workspace/events', ({ query }) => {
    const visibleSources = getCalendarSources().filter(({ visible }) => visible)
    const hasRemote = visibleSources.some(
      ({ provider }) => provider !== 'qv' && provider !== 'local',
    )
    if (query.get('fresh') === '1') markCalendarsAsSynced()
    else if (hasRemote && !remote.isCurrent) syncJob ??= world.job(8000, markCalendarsAsSynced)
    const readTimeParameter = (name: string) => {
      const localDateTime = (query.get(name) ?? '').slice(0, 16)
      if (Number.isNaN(Date.parse(localDateTime))) throw refuse(422, 'Enter a start and an end.')
      return convertLocalTimeToDate(localDateTime, getTimeZone()).getTime()
    }
    const span = { from: readTimeParameter('from'), to: readTimeParameter('to') }
    const project = query.get('project_id')
    const coverage = visibleSources.map(getCalendarSyncStatus)
    return {
      events: visibleSources
        .flatMap((source) => getCalendarSourceOccurrences(source, span))
        .filter(
          ({ project_id, link_kind, link_id }) =>
            !project ||
            String(project_id) === project ||
            (link_kind === 'project' && link_id === project),
        )
        .map(({ from, to, ...event }) => event),
      coverage,
      complete: coverage.every(({ complete }) => complete),
    }
  })

  /**
   * Converts the input of the event editor to a calendar event. Throws an error with the reason if
   * the input is invalid.
   */
  function validateAndConvertEventDraft(draft: Partial<Draft>): Partial<StoredEvent> {
    const { title = '', start = '', end = '', timezone = '', all_day, recurrence } = draft
    const home = calendars.get(draft.calendar_id)
    if (!canEditCalendar(home)) throw refuse(403, 'You can’t change this calendar.')
    if (!title.trim()) throw refuse(422, 'Give the event a title.')
    if (getValidTimeZone(timezone, '') === '')
      throw refuse(422, 'Choose a time zone such as Europe/Paris.')
    if (end < start || (all_day && end.slice(0, 10) <= start.slice(0, 10)))
      throw refuse(422, 'End time must be after start time.')
    const repeats = recurrence && recurrence.frequency !== 'none' ? recurrence : null
    if (repeats && repeats.until < start.slice(0, 10))
      throw refuse(422, 'A series can’t end before it starts.')
    const toEventTime = (localDateTime: string) =>
      all_day
        ? localDateTime.slice(0, 10)
        : convertLocalTimeToDate(localDateTime, timezone).toISOString()
    return {
      calendar_id: home.id,
      summary: title.trim(),
      start: toEventTime(start),
      end: toEventTime(end),
      isAllDay: Boolean(all_day),
      busy: draft.busy !== false,
      timezone,
      location: draft.location ?? '',
      description: draft.description ?? '',
      recurrence: repeats as StoredEvent['recurrence'],
      link_kind: draft.link_kind ?? null,
      link_id: draft.link_id ?? null,
      request_key: draft.request_key ?? null,
    }
  }

  function findOverlappingEvents(event: Partial<StoredEvent>, ignoredEventId: unknown) {
    const checked = getCalendarSources().filter(({ conflicts }) => conflicts)
    const begin = Date.parse(event.start ?? '') - DAY_MS
    const spans = getEventOccurrences(event as StoredEvent, getTimeZone(), {
      from: begin,
      to: begin + 60 * DAY_MS,
    })
    const otherEvents = checked.flatMap((source) =>
      getCalendarSourceOccurrences(source, { from: begin, to: begin + 60 * DAY_MS }).filter(
        (other) => other.busy && !(source.provider === 'qv' && other.id === Number(ignoredEventId)),
      ),
    )
    const overlapping = otherEvents.filter((other) =>
      spans.some(({ from, to }) => other.from < to && from < other.to),
    )
    const found = new Map(
      overlapping.map(({ summary, calendar_name }) => [
        summary,
        { summary, calendar: calendar_name },
      ]),
    )
    return { complete: checked.every(({ available }) => available), conflicts: [...found.values()] }
  }

  function saveEventUnlessConflicting(draft: Partial<Draft>, id: unknown) {
    const event = validateAndConvertEventDraft(draft)
    const { complete, conflicts } = findOverlappingEvents(event, id)
    if (event.busy && !draft.allow_conflicts && (conflicts.length > 0 || !complete))
      throw refuse(
        422,
        conflicts[0]
          ? `This overlaps with “${conflicts[0].summary}”. Choose another time, or save it anyway.`
          : 'Some calendars could not be checked. Save it anyway, or try again later.',
      )
    const event_ = id === undefined ? events.add(event) : events.change(id, event)
    return { success: true, event: event_ }
  }
  const findEventByRequestKey = (key: unknown) =>
    events.all().find((it) => key && it.request_key === key)

  // An event editor sends the same key with every request. If the response to its first request was
  // lost, saving again updates the event that was already created, instead of adding a second one.
  const editorOptions = { sharesId: true }
  world.on(
    'POST /api/calendar-workspace/events',
    ({ json }) => {
      const draft = json<Draft>()
      return saveEventUnlessConflicting(draft, findEventByRequestKey(draft.request_key)?.id)
    },
    editorOptions,
  )
  world.on(
    'PUT /api/calendar-workspace/events/:id',
    ({ params, json }) => {
      const draft = json<Draft>()
      const { id, request_key } = events.get(params.id)
      if (!request_key || request_key !== draft.request_key)
        events.getAtRevision(id, draft.revision)
      return saveEventUnlessConflicting(draft, id)
    },
    editorOptions,
  )
  world.on('DELETE /api/calendar-workspace/events/:id', ({ params, json }) => {
    const { revision, occurrence } = json<{ revision: number; occurrence?: string }>()
    cancelEvent(events.getAtRevision(params.id, revision).id, occurrence)
  })
  world.on(
    'POST /api/calendar-workspace/conflicts',
    ({ json }) =>
      findOverlappingEvents(
        validateAndConvertEventDraft({ title: '–', ...json<Draft>() }),
        json<Draft>().id,
      ),
    editorOptions,
  )

  world.on('GET /api/calendar-workspace/sources', () => {
    const listed = getCalendarSources()
    return {
      sources: listed.map(({ events: _, error, ...source }) => source),
      errors: listed.flatMap(({ name, error }) => (error ? [{ name, message: error }] : [])),
    }
  })
  world.on('PUT /api/calendar-workspace/sources', ({ json }) => {
    for (const { source_key, ...choice } of json<{ choices: Source[] }>().choices ?? [])
      choices.set(source_key, choice)
  })
  world.on('POST /api/calendar-workspace/calendars', ({ json }) => {
    const { name = '', provider, calendar_type = 'personal', ...asked } = json<NewCalendar>()
    if (!name.trim()) throw refuse(422, 'Give the calendar a name.')
    if (provider !== 'qv') {
      const account = mailboxes.all().find(({ uuid }) => uuid === asked.connection_uuid)
      if (!account?.can_write) throw refuse(422, 'Choose an account you can edit.')
      const id = world.nextId()
      const added = { id: String(id), name: name.trim(), provider_default: false }
      mailboxes.change(account.id, { calendars: [...account.calendars, added] })
      return { success: true, id }
    }
    if (calendar_type === 'company' && !isAdmin(currentSession))
      throw refuse(403, 'Only admins can create a company calendar.')
    const { id } = calendars.add({
      name: name.trim(),
      calendar_type,
      project_id: asked.project_id ?? null,
      link_id: asked.link_id ?? null,
      ...(asked.color && { color: asked.color }),
    })
    return { success: true, id }
  })

  world.on('PUT /api/calendar-workspace/settings', ({ json }) => {
    const { weekdays, times, ...input } = json<{ weekdays: number[]; times: string[] }>()
    const wrong = times?.find((time) => !/^([01]?\d|2[0-3]):[0-5]\d$/.test(time))
    if (wrong) throw refuse(422, `“${wrong}” isn’t a valid time. Enter it like this: 13:30.`)
    settings = {
      ...settings,
      ...input,
      ...(weekdays && { weekdays_json: JSON.stringify(weekdays) }),
      ...(times && { times_json: JSON.stringify(times) }),
    }
  })

  const cancelBooking = (id: number) =>
    bookings.change(id, { status: 'cancelled', revision: bookings.get(id).revision + 1 })

  /** Cancels one occurrence of a repeating event, or the whole event together with its booking. */
  function cancelEvent(id: number, occurrence?: string | null) {
    const { cancelled, booking_id } = events.get(id)
    if (occurrence) return void events.change(id, { cancelled: [...cancelled, occurrence] })
    events.remove(id)
    if (booking_id) cancelBooking(booking_id)
  }
  world.on('GET /api/calendar-workspace/bookings', () => ({ bookings: bookings.all() }))
  world.on('POST /api/calendar-workspace/bookings/:id', ({ params, json }) => {
    const { action, revision } = json<{ action: 'retry' | 'cancel'; revision: number }>()
    const booking = bookings.get(params.id)
    throwIfRevisionIsStale(booking, revision, 'booking')
    if (action === 'retry') {
      world.job(4000, () => bookings.change(booking.id, { sync_state: 'synced' }))
      return
    }
    cancelBooking(booking.id)
    const event = events.all().find(({ booking_id }) => booking_id === booking.id)
    if (event) events.remove(event.id)
  })

  const toCalendarChoice = ({ source_key, name }: Source) => ({ source_key, name })
  const getWritableCalendars = () =>
    getCalendarSources().filter((it) => it.can_edit && it.available)
  world.on('GET /api/calendar-workspace/destinations', ({ query }) => {
    const kind = query.get('context_kind')
    const id = query.get('context_id') ?? ''
    const isGeneralOrLinkedCalendar = ({ source_key, calendar_type = 'personal' }: Source) =>
      ['personal', 'work', 'company'].includes(calendar_type) ||
      (calendar_type === kind && calendars.get(source_key.slice(3)).link_id === id)
    const primary = getCalendarSources().find((it) => it.source_key === `qv:${own.id}`)
    return {
      choices: getWritableCalendars().filter(isGeneralOrLinkedCalendar).map(toCalendarChoice),
      selection: destinations.get(`${kind}:${id}`) ?? null,
      primary: primary ? toCalendarChoice(primary) : null,
      timezone: getTimeZone(),
      errors: getCalendarSources().flatMap(({ name, error }) =>
        error ? [{ name, message: error }] : [],
      ),
      message: '',
    }
  })
  world.on('PUT /api/calendar-workspace/destinations', ({ json }) => {
    const { context_kind, context_id, source_key, revision } = json<Record<string, string>>()
    const context = `${context_kind}:${context_id ?? ''}`
    const existing = destinations.get(context) ?? { revision: 0 }
    throwIfRevisionIsStale(existing, revision, 'selection')
    if (!source_key || !getWritableCalendars().some((it) => it.source_key === source_key))
      throw refuse(422, 'Choose a calendar you can edit.')
    destinations.set(context, { source_key, revision: existing.revision + 1 })
  })

  return {
    getTimeZone,
    /** Returns the events of one calendar within a time span. */
    getCalendarEvents(source_key: string, span: Span) {
      const source = getCalendarSources().find((it) => it.source_key === source_key)
      return source ? getCalendarSourceOccurrences(source, span) : []
    },
    /** Returns the events of all visible calendars within a time span. */
    getVisibleEvents: (span: Span) =>
      getCalendarSources()
        .filter(({ visible }) => visible)
        .flatMap((source) => getCalendarSourceOccurrences(source, span)),
    saveEvent: saveEventUnlessConflicting,
    cancelEvent,
    /** Returns the id of the calendar that new events are added to. */
    getDefaultCalendarId: () => Number(settings['default_calendar_id']),
  }
}

const toAllDayEvent = (date: string, event: Partial<StoredEvent>): Partial<StoredEvent> => ({
  ...event,
  start: date,
  end: zonedDateKey(new Date(Date.parse(`${date}T12:00:00Z`) + DAY_MS), 'UTC'),
  isAllDay: true,
  busy: false,
})

const SOURCE_DEFAULTS = {
  visible: true,
  conflicts: true,
  available: true,
  color: '',
}

const NO_EVENT: Partial<StoredEvent> = {
  revision: 1,
  isAllDay: false,
  busy: true,
  location: '',
  description: '',
  recurrence: null,
  link_kind: null,
  link_id: null,
  booking_id: null,
}
