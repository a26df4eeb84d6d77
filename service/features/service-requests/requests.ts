/*
 * Stores customers' requests in a table and serves the endpoints that list, change, confirm and
 * answer them. Most changes go through one helper that also writes an activity entry, and the
 * table's `save` hook keeps `closed_at` in step with the status. Confirming an appointment also
 * writes to the calendar, and the dashboard gets a section computed from the same table. Lists and
 * counts start from unarchived requests, with spam split off where needed. The returned table
 * carries two extra functions, so other features can change or answer requests by the same rules
 * as the endpoints.
 */
import { createFakeSpeechWav } from '../../company/speech.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import calendar from '../calendar/calendar.ts'
import dashboard from '../home/dashboard.ts'
import { CLAIMED, REQUESTS } from './sample.ts'

/**
 * A customer's request as it is stored. `toRequestListItem` removes some of these fields before a
 * request is sent to the app.
 */
export interface ServiceRequest {
  id: number
  revision: number
  request_type:
    | 'appointment'
    | 'support'
    | 'quote'
    | 'general_inquiry'
    | 'staff_message'
    | 'complaint'
    | 'follow_up'
  status:
    | 'requested'
    | 'confirmed'
    | 'in_progress'
    | 'waiting'
    | 'resolved'
    | 'completed'
    | 'cancelled'
    | 'no_show'
  priority: 'low' | 'normal' | 'high' | 'urgent'
  subject: string
  description: string
  source: 'phone' | 'widget' | 'email' | 'chat' | 'manual'
  source_reference_type: string | null
  client_name: string
  client_phone: string
  client_email: string
  created_at: string
  /**
   * Null while the request is unread. Marking it as unread sets it back to null.
   */
  read_at: string | null
  /**
   * Maintained by the table's `save` hook when the status moves between open and closed. The count
   * of requests resolved this week depends on it.
   */
  closed_at: string | null
  is_spam: boolean
  is_archived: boolean
  assigned_staff_name: string | null
  /**
   * Free text in the customer's words, such as “Any morning”, so it can't be parsed as a date.
   * `confirmed_date` and `confirmed_time` can, and they determine the calendar event.
   */
  preferred_date: string | null
  preferred_time: string | null
  confirmed_date: string | null
  confirmed_time: string | null
  services_requested: string | null
  budget_range: string | null
  quote_amount: number | null
  /**
   * Null until something is recorded here. Read it through `getRequestIntegrations`, which fills
   * in the defaults.
   */
  integrations: {
    calendar: { synced: boolean; provider: string }
    ticketing: { synced: boolean; provider: string }
    crm: { synced: boolean; provider: string }
    reply: { sent: boolean; method: string }
  } | null
  /**
   * Newest entry first.
   */
  activity: {
    id: number
    user_name: string
    action: string
    new_value: string | null
    notes: string | null
    created_at: string
  }[]
  /** The team member who is handling the request, and since when. Null if no one is. */
  claimed: { by: number; at: string } | null
  /**
   * The messages from which the request was created. Empty if only the details of the request were
   * saved.
   */
  conversation: { role: string; content: string; timestamp: string }[]
}

/** Endpoints for customers' requests, which arrive by phone, email and other channels. */
export default function serviceRequests(world: World) {
  const currentSession = world.use(session)
  // The sample is claimed by matching the subject with `CLAIMED`, so renaming that sample request
  // in only one place would leave it unclaimed. The claim starts when this table is created.
  const requests = world.table<ServiceRequest>({
    item: 'request',
    revision: true,
    blank: createDefaultRequestFields,
    sample: REQUESTS.map((request) => ({
      ...request,
      ...(request.subject === CLAIMED.subject && {
        claimed: { by: CLAIMED.by, at: new Date().toISOString() },
      }),
    })),
    // Touches `closed_at` only when a request changes between open and closed. Going from resolved
    // to completed keeps the first closing time, and reopening clears it. A new request has no
    // previous version and counts as open before, so one created as closed gets the current time
    // unless it brings its own `closed_at`.
    save: (request, previous) =>
      isRequestClosed(request) === (previous !== null && isRequestClosed(previous))
        ? request
        : {
            ...request,
            closed_at: isRequestClosed(request) ? (request.closed_at ?? getCurrentIsoTime()) : null,
          },
  })
  const getUnarchivedRequests = () => requests.all().filter(({ is_archived }) => !is_archived)
  // Requests that are neither archived nor spam. The list's summary and the dashboard both count
  // these, so their numbers agree.
  const getInboxRequests = () => getUnarchivedRequests().filter(({ is_spam }) => !is_spam)
  // Applies `input` and puts a new entry at the front of the activity in the same change, so
  // neither is stored without the other. An `activity` in `input` would be overwritten. The result
  // is the reply that the endpoints send.
  const changeRequestAndLogActivity = (
    id: unknown,
    action: string,
    input: Partial<ServiceRequest>,
    new_value: string | null = null,
  ) => {
    const { activity } = requests.get(id)
    const entry = {
      id: world.nextId(),
      user_name: currentSession.user.name,
      action,
      new_value,
      notes: null,
      created_at: getCurrentIsoTime(),
    }
    return {
      success: true,
      request: requests.change(id, { ...input, activity: [entry, ...activity] }),
    }
  }

  world.on('GET /api/service-requests', ({ query }) => {
    // Passes spam along as well, because the statistics count it separately.
    if (query.has('overview')) return { overview: getInboxStatistics(getUnarchivedRequests()) }
    const status = query.get('status')
    // Each filter lets everything through if its parameter is absent, except the first: without
    // `is_spam`, only requests that aren't spam are listed. For `is_spam` and `unread_only`, the
    // presence of the parameter counts, not its value. A status without an entry in `FILTERS`
    // doesn't narrow the list.
    const matches = getUnarchivedRequests()
      .filter((request) => request.is_spam === query.has('is_spam'))
      .filter(({ read_at }) => !query.has('unread_only') || read_at === null)
      .filter((request) => !FILTERS[status ?? ''] || FILTERS[status ?? '']?.(request))
      .filter(({ request_type }) => [null, request_type].includes(query.get('type') as never))
      .filter(({ priority }) => [null, priority].includes(query.get('priority') as never))
      .filter(({ client_name, client_phone, client_email }) =>
        matchesSearch(query, client_name, client_phone, client_email),
      )
    // An absent or unknown `sort` falls back to the creation date.
    const getSortValue = SORT_VALUES[query.get('sort') ?? ''] ?? SORT_VALUES['date']!
    // Compares numbers within the text by value, so “Unit 9” comes before “Unit 10”, and ignores
    // case and accents.
    const sorted = matches.toSorted((one, other) =>
      getSortValue(one).localeCompare(getSortValue(other), 'en', {
        numeric: true,
        sensitivity: 'base',
      }),
    )
    // Descending is the default, so the newest requests come first when sorting by date. The
    // summary covers the whole inbox, whatever filters were applied to the list.
    return {
      requests: (query.get('direction') === 'asc' ? sorted : sorted.toReversed()).map(
        toRequestListItem,
      ),
      summary: getRequestCounts(getInboxRequests()),
    }
  })
  world.on('GET /api/service-requests/:id', ({ params }) => ({
    request: toRequestListItem(requests.get(params.id)),
  }))
  // The status takes precedence: if both are given, only the status is changed and logged. If
  // neither is given, the change is refused with 422. The new value is also recorded in the
  // activity entry.
  const changeStatusOrPriority = (id: unknown, { status, priority }: Partial<ServiceRequest>) => {
    if (status) return changeRequestAndLogActivity(id, 'status_changed', { status }, status)
    if (priority) return changeRequestAndLogActivity(id, 'priority_changed', { priority }, priority)
    throw refuse(422, 'Nothing was changed.')
  }
  world.on('PUT /api/service-requests/:id', ({ params, json }) =>
    changeStatusOrPriority(params.id, json()),
  )

  // Reading state is changed directly in the table, without an activity entry.
  world.on('POST /api/service-requests/:id/mark-read', ({ params }) => {
    requests.change(params.id, { read_at: getCurrentIsoTime() })
  })
  world.on('POST /api/service-requests/:id/mark-unread', ({ params }) => {
    requests.change(params.id, { read_at: null })
  })
  world.on('POST /api/service-requests/:id/mark-spam', ({ params }) =>
    changeRequestAndLogActivity(params.id, 'marked_as_spam', { is_spam: true }),
  )
  world.on('POST /api/service-requests/:id/unmark-spam', ({ params }) =>
    changeRequestAndLogActivity(params.id, 'restored_from_spam', { is_spam: false }),
  )
  world.on('POST /api/service-requests/:id/archive', ({ params }) =>
    changeRequestAndLogActivity(params.id, 'archived', { is_archived: true }),
  )
  // Accepts only appointments with both a date and a time. It can be called again to move an
  // appointment to another time.
  world.on('POST /api/service-requests/:id/confirm', ({ params, json }) => {
    const { confirmed_date, confirmed_time } = json<ServiceRequest>()
    const request = requests.get(params.id)
    if (request.request_type !== 'appointment' || !confirmed_date || !confirmed_time)
      throw refuse(422, 'An appointment needs a date and a time.')
    // Without a time zone, the text is read in the local zone of the process. The event gets the
    // same instant in UTC.
    const start = new Date(`${confirmed_date}T${confirmed_time}`)
    // An appointment lasts one hour, which is 3,600,000 ms: 15:00 to 16:00.
    const end = new Date(start.getTime() + 3_600_000)
    // `toISOString` throws on an invalid date, so this has to come before the first write to the
    // calendar or the request.
    const times = { start: start.toISOString(), end: end.toISOString() }
    const { calendars, events } = world.use(calendar)
    const [crew] = calendars.all()
    // If the appointment was confirmed before, move its calendar event instead of adding another
    // one. This keeps other changes that users have made to the event.
    const before = Date.parse(`${request.confirmed_date}T${request.confirmed_time}`)
    // On a first confirmation, the stored date and time are null, `before` is NaN, and NaN equals
    // nothing, so no event is found. The old time must be compared before the new one is stored
    // below. An event that a user has moved or renamed no longer matches.
    const existing = events
      .all()
      .find((event) => event.summary === request.subject && Date.parse(event.start) === before)
    // A moved event stays in its calendar. A new one goes into the first calendar, and none is
    // added if there is no calendar.
    if (existing) events.change(existing.id, times)
    else if (crew) events.add({ calendar_id: crew.id, summary: request.subject, ...times })
    // The other integrations are carried over, because `integrations` is replaced as a whole.
    return changeRequestAndLogActivity(
      params.id,
      'appointment_confirmed',
      {
        status: 'confirmed',
        confirmed_date,
        confirmed_time,
        integrations: {
          ...getRequestIntegrations(request),
          calendar: { synced: true, provider: 'google' },
        },
      },
      confirmed_date,
    )
  })
  // Both checks come before any change, so a refused reply leaves no trace. The reply is added to
  // the end of the conversation, in reading order, whereas activity entries go to the front.
  // `method` is kept with the integrations and as the new value in the activity.
  const sendReplyToCustomer = (id: unknown, { message = '', method = '' }: Partial<Reply>) => {
    const request = requests.get(id)
    if (!message.trim()) throw refuse(422, 'Write a message first.')
    if (!request.client_email)
      throw refuse(422, 'This customer doesn’t have an email address. Call them instead.')
    const reply = {
      role: currentSession.user.name,
      content: message,
      timestamp: getCurrentIsoTime(),
    }
    return changeRequestAndLogActivity(
      id,
      'response_sent',
      {
        conversation: [...request.conversation, reply],
        integrations: { ...getRequestIntegrations(request), reply: { sent: true, method } },
      },
      method,
    )
  }
  world.on('POST /api/service-requests/:id/respond', ({ params, json }) =>
    sendReplyToCustomer(params.id, json()),
  )

  const isPhoneRequest = ({ source }: ServiceRequest) => source === 'phone'
  // If no messages were saved, a single system message made of the description, or of the subject
  // if that is empty, takes their place, and `original_available` is false.
  world.on('GET /api/service-requests/:id/transcript', ({ params }) => {
    const request = requests.get(params.id)
    const { id, source, subject, description, created_at, conversation } = request
    const original_available = conversation.length > 0
    const details = { role: 'system', content: description || subject, timestamp: created_at }
    // Only a phone request with saved messages offers a recording. One without them gets a notice
    // instead, whose wording depends on whether the call is more than 30 days old. Other channels
    // get neither.
    const hasRecording = isPhoneRequest(request) && original_available
    return {
      messages: original_available ? conversation : [details],
      recording_url: hasRecording ? `/api/service-requests/${id}/recording` : null,
      source_type: isPhoneRequest(request) ? 'vapi_call' : source,
      original_available,
      ...(isPhoneRequest(request) &&
        !hasRecording && {
          recording_notice:
            Date.parse(created_at) < Date.parse(dateTimeFromNow(-30))
              ? 'The recording of this call was deleted after 30 days.'
              : 'This call was not recorded.',
        }),
    }
  })
  world.on('GET /api/service-requests/:id/recording', ({ params }) => {
    const request = requests.get(params.id)
    if (!isPhoneRequest(request)) throw refuse(404, 'There’s no recording of this request.')
    // The audio is generated from the messages on each call, so nothing is stored.
    const words = request.conversation.map(({ content }) => content).join(' ')
    return new Response(createFakeSpeechWav(words, 'linden'), {
      headers: { 'Content-Type': 'audio/wav' },
    })
  })

  // The callback reads the table whenever it is called, so the section reflects the requests at
  // that moment. Clients aren't eligible for it.
  world
    .use(dashboard)
    .registerSection('service_requests', () =>
      summarizeRequestsForDashboard(getInboxRequests(), currentSession.role !== 'client'),
    )
  // Adds the functions to the table itself, so `world.use(serviceRequests)` offers them beside
  // `add`, `get` and `change`.
  return Object.assign(requests, { changeStatusOrPriority, sendResponse: sendReplyToCustomer })
}

interface Reply {
  message: string
  method: string
}

const getCurrentIsoTime = () => new Date().toISOString()

/**
 * Every other status counts as open, including `waiting`. `sample.ts` has its own copy of this
 * list, which must be kept the same.
 */
const CLOSED_STATUSES = new Set<ServiceRequest['status']>([
  'resolved',
  'completed',
  'cancelled',
  'no_show',
])

export const isRequestClosed = ({ status }: Pick<ServiceRequest, 'status'>) =>
  CLOSED_STATUSES.has(status)

/** Returns whether a team member still has to respond to the customer's request. */
export const isOpenInboxRequest = (request: ServiceRequest) =>
  !isRequestClosed(request) && !request.is_spam && !request.is_archived

/** Filters for the list of customers' requests, by the value of the `status` parameter. */
const FILTERS: Record<string, (request: ServiceRequest) => boolean> = {
  open: (request) => !isRequestClosed(request),
  resolved: isRequestClosed,
}

/**
 * From least to most urgent. The position is the sort rank, so the order matters.
 */
const PRIORITIES = ['low', 'normal', 'high', 'urgent']

/**
 * For each value of the `sort` parameter, a function that returns the value by which customers'
 * requests are sorted.
 */
const SORT_VALUES: Record<string, (request: ServiceRequest) => string> = {
  date: ({ created_at }) => created_at,
  name: ({ client_name }) => client_name,
  phone: ({ client_phone }) => client_phone,
  email: ({ client_email }) => client_email,
  type: ({ request_type }) => request_type,
  // Sorts by rank instead of by name: low is “0” and urgent is “3”. By name, high would come
  // before low.
  priority: ({ priority }) => String(PRIORITIES.indexOf(priority)),
}

const isUrgentRequest = ({ priority }: ServiceRequest) => priority === 'urgent'

const WEEK_MS = 7 * 86_400_000

/**
 * Leaves it to the caller to remove spam and archived requests. `resolved_this_week` looks at
 * `closed_at`, so cancelled requests and missed appointments count too, and the week is the last
 * 604,800,000 ms, not the calendar week.
 */
const getRequestCounts = (requests: ServiceRequest[]) => {
  const openRequests = requests.filter((request) => !isRequestClosed(request))
  return {
    open: openRequests.length,
    urgent: openRequests.filter(isUrgentRequest).length,
    resolved_this_week: requests.filter(
      ({ closed_at }) => closed_at && Date.now() - Date.parse(closed_at) < WEEK_MS,
    ).length,
  }
}

/**
 * Needs a list that still contains spam, because spam is counted by subtraction: 10 requests with
 * 8 in the inbox make 2. Only types that occur in the inbox get an entry.
 */
function getInboxStatistics(requests: ServiceRequest[]) {
  const inbox = requests.filter(({ is_spam }) => !is_spam)
  const unreadRequests = inbox.filter(({ read_at }) => !read_at)
  const types = [...new Set(inbox.map(({ request_type }) => request_type))]
  const createRequestTypeFilter = (type: string) => (request: ServiceRequest) =>
    request.request_type === type
  return {
    ...getRequestCounts(inbox),
    total: inbox.length,
    unread: unreadRequests.length,
    spam: requests.length - inbox.length,
    types: Object.fromEntries(
      types.map((type) => [
        type,
        {
          unread: unreadRequests.filter(createRequestTypeFilter(type)).length,
          total: inbox.filter(createRequestTypeFilter(type)).length,
        },
      ]),
    ),
  }
}

/**
 * Converts a customer's request to the format that is sent to the app. Its color shows how long the
 * customer has been waiting.
 */
function toRequestListItem({
  is_archived: _,
  claimed: __,
  conversation: ___,
  ...request
}: ServiceRequest) {
  // By now, `request` no longer has `is_archived`, `claimed` and `conversation`, which were taken
  // out in the parameter list.
  const requestAgeInHours = (Date.now() - Date.parse(request.created_at)) / 3_600_000
  // The thresholds must descend, because the first match wins. At 30 hours, 72 doesn't match but
  // 24 does, so the color is orange. With 4 first, it would be yellow.
  const colorThresholds: [hours: number, color: string][] = [
    [72, 'red'],
    [24, 'orange'],
    [4, 'yellow'],
  ]
  const color = colorThresholds.find(([from]) => requestAgeInHours >= from)?.[1] ?? 'green'
  // A closed request is gray at any age, since nobody is waiting anymore.
  return { ...request, age_indicator: isRequestClosed(request) ? 'gray' : color }
}

/**
 * Returns a complete object even if nothing was recorded, so callers can spread it and replace one
 * part.
 */
const getRequestIntegrations = ({ integrations }: ServiceRequest) =>
  integrations ?? {
    calendar: { synced: false, provider: '' },
    ticketing: { synced: false, provider: '' },
    crm: { synced: false, provider: '' },
    reply: { sent: false, method: '' },
  }

/** Creates the dashboard section on customers' requests. */
function summarizeRequestsForDashboard(inbox: ServiceRequest[], eligible: boolean) {
  const unreadRequests = inbox.filter(({ read_at }) => !read_at)
  // Compares calendar days in the local zone. A request from 23:50 yesterday isn't new today, even
  // ten minutes after midnight.
  const today = new Date().toDateString()
  // Channels without unread requests are left out instead of being listed with 0.
  const channels = [...new Set(unreadRequests.map(({ source }) => source))]
  return {
    eligible,
    unread: unreadRequests.length,
    new_today: inbox.filter(({ created_at }) => new Date(created_at).toDateString() === today)
      .length,
    open: inbox.filter((request) => !isRequestClosed(request)).length,
    unread_by_channel: Object.fromEntries(
      channels.map((channel) => [
        channel,
        unreadRequests.filter(({ source }) => source === channel).length,
      ]),
    ),
    recent_unread: unreadRequests
      .toSorted((a, b) => b.created_at.localeCompare(a.created_at))
      .slice(0, 5)
      .map(({ id, request_type, source, client_name, created_at }) => ({
        id,
        request_type,
        channel: source,
        name: client_name || 'Somebody',
        display_time: new Date(created_at).toLocaleString('en-US', {
          month: 'short',
          day: 'numeric',
          hour: 'numeric',
          minute: '2-digit',
        }),
        received_at: created_at,
      })),
  }
}

/**
 * A function instead of a constant, so that each call gives the current time and new arrays that
 * no two requests share.
 */
const createDefaultRequestFields = (): Partial<ServiceRequest> => ({
  request_type: 'general_inquiry',
  status: 'requested',
  priority: 'normal',
  subject: '',
  description: '',
  source: 'manual',
  source_reference_type: null,
  client_name: '',
  client_phone: '',
  client_email: '',
  created_at: getCurrentIsoTime(),
  read_at: null,
  closed_at: null,
  is_spam: false,
  is_archived: false,
  assigned_staff_name: null,
  preferred_date: null,
  preferred_time: null,
  confirmed_date: null,
  confirmed_time: null,
  services_requested: null,
  budget_range: null,
  quote_amount: null,
  integrations: null,
  activity: [],
  claimed: null,
  conversation: [],
})
