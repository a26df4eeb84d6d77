import { randomUUID } from 'node:crypto'
import { sameJsonContent } from '../../../src/lib/sameJsonContent.ts'
import { toZonedDateTimeLocal } from '../../../src/lib/timeZones.ts'
import type { ReminderChange } from '../../../src/panels/reminders/reminders.ts'
import {
  defaultReminderSchedule,
  type ReminderSchedule,
} from '../../../src/panels/reminders/schedule.ts'
import { formatDateAndTime, dateTimeFromNow } from '../../company/dates.ts'
import { convertLocalTimeToDate } from '../../company/localTimes.ts'
import { refuse, type World } from '../../world/world.ts'
import calendarWorkspace from '../calendar/calendarWorkspace.ts'
import calendar from '../calendar/calendar.ts'
import conversations from '../chat/conversations.ts'
import dashboard from '../home/dashboard.ts'
import integrations from '../integrations/integrations.ts'
import { createSampleReminders } from './sample.ts'
import { describeSchedule, getNextScheduledTime } from './times.ts'

export interface StoredReminder {
  id: number
  message: string
  resource_kind: 'reminder' | 'series'
  /** When the reminder is due, or was delivered last. */
  remind_at: string
  delivery_type: 'both' | 'internal' | 'email'
  delivered_at: string | null
  completed_at: string | null
  series_status: 'active' | 'paused' | null
  /**
   * ID of the next occurrence of a repeating reminder. Users can remove this occurrence separately.
   */
  next_instance_id: number
  anchor_date_id: number | null
  schedule: ReminderSchedule
  skipped: string[]
  plan_id: number | null
  /**
   * Id of the event in the company's own calendars that the reminder is for, or null. The reminder
   * is due before the event, and moves with it.
   */
  event_id: number | null
  advance_minutes: number
  /**
   * The request of another feature, such as goals, that created this reminder. Null if no other
   * feature requested it.
   */
  requestedReminder: RequestedReminder | null
  history: { at: string; action: string }[]
}

/** A reminder that another feature has requested for one of its records. */
interface RequestedReminder extends Pick<ReminderSchedule, 'frequency' | 'interval'> {
  /** Identifies the record that the reminder is for, for example "goal 12". */
  recordKey: string
  message: string
  /**
   * When the reminder is due first, as local time, such as "2026-12-23T08:30". If null, it is due
   * after one interval.
   */
  start: string | null
  delivery_type?: StoredReminder['delivery_type']
}

interface DueReminder {
  id: number
  text: string
  claim: string
  /** The chat message that shows the due reminder. */
  presentation: { id: number; thread_id: number; content: string; created_at: string }
}

type NewReminder = Pick<StoredReminder, 'message' | 'remind_at' | 'delivery_type'> & {
  schedule: Partial<ReminderSchedule>
  confirm_duplicate: boolean
  plan_id: number
  event_reference: string
  advance_minutes: number
}

const MINUTE_MS = 60_000
const YEAR = 365 * 24 * 60 * MINUTE_MS
const localTimeZone = Intl.DateTimeFormat().resolvedOptions().timeZone

/** Endpoints for the users' reminders, which are delivered in the chat, by email, or both. */
export default function reminders(world: World) {
  const { addMessage } = world.use(conversations)
  const { events } = world.use(calendar)
  const { mailboxes } = world.use(integrations)
  /** Due reminders that the chat hasn't shown yet. */
  const due = new Map<number, DueReminder>()

  const table = world.table<StoredReminder>({
    item: 'reminder',
    sample: createSampleReminders().map((sample) => ({
      ...sample,
      schedule: { ...defaultReminderSchedule(localTimeZone), ...sample.schedule },
    })),
    blank: () => ({
      resource_kind: 'reminder',
      remind_at: new Date().toISOString(),
      delivery_type: 'both',
      delivered_at: null,
      completed_at: null,
      series_status: null,
      next_instance_id: world.nextId(),
      anchor_date_id: null,
      schedule: defaultReminderSchedule(localTimeZone),
      skipped: [],
      plan_id: null,
      event_id: null,
      advance_minutes: 15,
      requestedReminder: null,
      history: [{ at: new Date().toISOString(), action: 'created' }],
    }),
    check: { message: (message) => !message?.trim() && 'Enter what you want to be reminded of.' },
  })

  /**
   * Returns when a reminder is due next. A repeating reminder is due at the first scheduled time
   * after its latest delivery, and a reminder for an event is due a certain time before the event.
   */
  function getNextReminderTime(reminder: StoredReminder): string | null {
    const { resource_kind, series_status, schedule, remind_at, skipped, event_id } = reminder
    if (resource_kind !== 'series') {
      const event = event_id === null ? null : events.find(event_id)
      if (!event || reminder.delivered_at) return remind_at
      return new Date(Date.parse(event.start) - reminder.advance_minutes * MINUTE_MS).toISOString()
    }
    if (series_status === 'paused') return null
    const after = reminder.delivered_at ?? new Date().toISOString()
    return getNextScheduledTime(schedule, new Date(after), skipped)?.toISOString() ?? null
  }

  /**
   * Returns all reminders in their current state: emails count as sent once they are due, and
   * reminders for cancelled events are left out.
   */
  const getRemindersWithDeliveryStatus = () =>
    table.all().flatMap((reminder) => {
      if (reminder.delivered_at || reminder.resource_kind === 'series') return reminder
      if (reminder.event_id !== null && !events.find(reminder.event_id)) return []
      const next = getNextReminderTime(reminder)
      const isSent = reminder.delivery_type === 'email' && next && Date.parse(next) <= Date.now()
      return isSent ? { ...reminder, delivered_at: next } : reminder
    })

  /** Sorts reminders: upcoming ones first, then those that were already delivered, newest first. */
  function sortReminders(reminders: StoredReminder[]): StoredReminder[] {
    const getSortTime = (reminder: StoredReminder) =>
      Date.parse(getNextReminderTime(reminder) ?? '9999')
    const byTime = reminders.toSorted((one, other) => getSortTime(one) - getSortTime(other))
    const isDeliveredSingleReminder = (it: StoredReminder) =>
      it.resource_kind !== 'series' && it.delivered_at !== null
    return [
      ...byTime.filter((it) => !isDeliveredSingleReminder(it)),
      ...byTime.filter(isDeliveredSingleReminder).toReversed(),
    ]
  }

  const toReminderResponse = (reminder: StoredReminder) => {
    const { schedule, skipped, event_id, advance_minutes, requestedReminder, history, ...fields } =
      reminder
    const next = getNextReminderTime(reminder)
    if (reminder.resource_kind !== 'series')
      return { ...fields, remind_at: next, next_instance_id: null, schedule_options: { schedule } }
    return {
      ...fields,
      // A repeating reminder isn't finished after a delivery, so it never counts as delivered.
      delivered_at: null,
      next_remind_at: next,
      next_instance_id: next ? reminder.next_instance_id : null,
      recurrence_rule: describeSchedule(schedule),
      schedule_options: { schedule },
    }
  }

  const changeReminderAndHistory = (
    id: unknown,
    input: Partial<StoredReminder>,
    action: string,
  ) => {
    const { history } = table.get(id)
    const event = { at: new Date().toISOString(), action }
    return table.change(id, { ...input, history: [event, ...history] })
  }

  /** For each reminder, by id, the function to call when a user deletes it. */
  const deletionCallbacks = new Map<number, () => void>()
  const removeReminder = (id: unknown) => {
    table.remove(id)
    deletionCallbacks.get(Number(id))?.()
  }

  const findReminderOfRecord = (recordKey: string) =>
    table.all().find(({ requestedReminder }) => requestedReminder?.recordKey === recordKey)
  const deleteReminder = (recordKey: string) => {
    const existingReminder = findReminderOfRecord(recordKey)
    if (existingReminder) table.remove(existingReminder.id)
  }
  /**
   * Creates or updates the reminder that another feature has requested for a record, and returns
   * its time. If the request hasn't changed, the existing reminder is kept.
   */
  function saveReminderAndGetNextTime(
    request: RequestedReminder,
    onDeleted = () => {},
  ): string | null {
    const existingReminder = findReminderOfRecord(request.recordKey)
    if (existingReminder && sameJsonContent(existingReminder.requestedReminder, request))
      return getNextReminderTime(existingReminder)
    deleteReminder(request.recordKey)
    const { message, frequency, interval, delivery_type = 'both' } = request
    const later = new Date(Date.now() + interval * 24 * 60 * MINUTE_MS)
    const start = request.start ?? toZonedDateTimeLocal(later, localTimeZone)
    const reminder = table.add({
      message,
      delivery_type,
      requestedReminder: request,
      remind_at: convertLocalTimeToDate(start, localTimeZone).toISOString(),
      resource_kind: frequency === 'once' ? 'reminder' : 'series',
      schedule: { ...defaultReminderSchedule(localTimeZone), frequency, interval, start },
    })
    deletionCallbacks.set(reminder.id, onDeleted)
    return getNextReminderTime(reminder)
  }

  /**
   * Returns the calendar event that a reference identifies. It can be in a connected mailbox or in
   * the company's calendars.
   */
  function getReferencedEvent(reference: string) {
    const [provider, id, revision] = reference.split(':')
    if (provider === 'qv') {
      const event = events.find(id)
      if (event?.revision !== Number(revision))
        throw refuse(409, 'This event has changed since you opened it. Open it again.')
      return { event_id: event.id, start: event.start }
    }
    const [source = '', start = ''] = reference.split('|')
    const isUpcoming = getCalendarEventOptions(source, '').some(
      (event) => event.reference === reference,
    )
    if (!isUpcoming) throw refuse(422, 'This event no longer exists.')
    return { event_id: null, start }
  }

  const getCalendarEventOptions = (source: string, startDate: string) => {
    const first = startDate
      ? convertLocalTimeToDate(`${startDate}T00:00`, localTimeZone).getTime()
      : Date.now()
    return world
      .use(calendarWorkspace)
      .getCalendarEvents(source, { from: first, to: first + YEAR })
      .map(({ summary, from: at }) => {
        const start = new Date(at).toISOString()
        return { reference: `${source}|${start}`, name: summary, start }
      })
  }

  world.on('GET /api/reminders/list', ({ query }) => {
    const historyId = query.get('history_id')
    if (historyId) return { history: table.get(historyId).history }
    if (query.get('options_action') !== 'calendar_events')
      return { reminders: sortReminders(getRemindersWithDeliveryStatus()).map(toReminderResponse) }
    const uuid = query.get('connection_uuid')
    const calendarId = query.get('calendar_id')
    if (!uuid)
      return {
        connections: mailboxes
          .all()
          .filter((it) => it.status === 'active' && it.capabilities.includes('calendar'))
          .map((it) => ({ reference: it.uuid, name: it.label })),
      }
    const account = mailboxes.all().find((it) => it.uuid === uuid)
    if (!account || account.calendar_error)
      throw refuse(502, account?.calendar_error ?? 'This account is no longer connected.')
    if (!calendarId)
      return { calendars: account.calendars.map(({ id, name }) => ({ reference: id, name })) }
    const found = getCalendarEventOptions(`${uuid}:${calendarId}`, query.get('from_date') ?? '')
    return { events: found, coverage: `${found.length} events within a year.`, note: '' }
  })

  function createReminder({
    message = '',
    remind_at = '',
    schedule,
    ...input
  }: Partial<NewReminder>) {
    const isPendingWithSameMessage = (it: StoredReminder) =>
      !it.delivered_at && it.message.toLowerCase() === message.trim().toLowerCase()
    if (!input.confirm_duplicate && getRemindersWithDeliveryStatus().some(isPendingWithSameMessage))
      throw refuse(422, 'A reminder with this text already exists.')
    const event = input.event_reference ? getReferencedEvent(input.event_reference) : null
    const advance_minutes = input.advance_minutes ?? 0
    const plan = { ...defaultReminderSchedule(localTimeZone), ...schedule, start: remind_at }
    const at = event
      ? new Date(Date.parse(event.start) - advance_minutes * MINUTE_MS)
      : convertLocalTimeToDate(remind_at, plan.timezone)
    if (Number.isNaN(at.getTime())) throw refuse(422, 'Choose a date and a time.')
    const isSeries = !event && plan.frequency !== 'once'
    return table.add({
      message: message.trim(),
      remind_at: at.toISOString(),
      delivery_type: input.delivery_type ?? 'both',
      resource_kind: isSeries ? 'series' : 'reminder',
      schedule: plan,
      plan_id: input.plan_id ?? null,
      event_id: event?.event_id ?? null,
      advance_minutes,
    })
  }
  world.on('POST /api/reminders', ({ json }) => {
    const reminder = createReminder(json<NewReminder>())
    return {
      response: `I’ll remind you: “${reminder.message}”.`,
      reminder: toReminderResponse(reminder),
    }
  })

  world.on('PUT /api/reminders/:id/message', ({ params, json }) => {
    const reminder = table.get(params.id)
    const input = json<ReminderChange & { message: string }>() as Partial<Changes>
    switch (input.options_action) {
      case undefined:
        changeReminderAndHistory(
          reminder.id,
          { message: input.message?.trim() ?? '' },
          'message_changed',
        )
        return { response: 'The reminder’s text was changed.' }
      case 'done':
        changeReminderAndHistory(
          reminder.id,
          { completed_at: new Date().toISOString() },
          'completed',
        )
        return { response: 'Well done.' }
      case 'snooze': {
        const minutes = Number(input.minutes)
        if (!(minutes >= 1 && minutes <= 10_080))
          throw refuse(422, 'Snooze for 1 to 10080 minutes.')
        const remind_at = new Date(Date.now() + minutes * MINUTE_MS).toISOString()
        changeReminderAndHistory(
          reminder.id,
          { remind_at, delivered_at: null, event_id: null },
          'snoozed',
        )
        return { response: `You’ll be reminded again in ${minutes} minutes.` }
      }
      case 'schedule':
        if (!(Number(input.schedule?.interval) >= 1))
          throw refuse(422, 'The interval must be at least 1.')
        changeReminderAndHistory(
          reminder.id,
          { schedule: input.schedule!, skipped: [] },
          'schedule_changed',
        )
        return { response: 'The series has been rescheduled.' }
      case 'skip_date':
        changeReminderAndHistory(
          reminder.id,
          { skipped: [...reminder.skipped, input.date ?? ''] },
          'date_skipped',
        )
        return { response: `You won’t be reminded on ${input.date}.` }
    }
  })
  const rescheduleReminder = (id: unknown, remind_at: string) =>
    changeReminderAndHistory(id, { remind_at, delivered_at: null, event_id: null }, 'rescheduled')
  // The request has no time zone, so the local one is used.
  world.on('PATCH /api/reminders/:id/reschedule', ({ params, json }) => {
    const at = convertLocalTimeToDate(json<{ remind_at: string }>().remind_at ?? '', localTimeZone)
    if (Number.isNaN(at.getTime())) throw refuse(422, 'Choose a date and a time.')
    rescheduleReminder(params.id, at.toISOString())
    return { response: 'The reminder has been rescheduled.' }
  })
  world.on('PATCH /api/reminders/:id/pause', ({ params }) => {
    changeReminderAndHistory(params.id, { series_status: 'paused' }, 'paused')
    return { response: 'The series is paused.' }
  })
  world.on('PATCH /api/reminders/:id/resume', ({ params }) => {
    changeReminderAndHistory(params.id, { series_status: 'active' }, 'resumed')
    return { response: 'The series has resumed.' }
  })
  world.on('DELETE /api/reminders/:id', ({ params }) => {
    const series = table.all().find((it) => it.next_instance_id === Number(params.id))
    if (!series) {
      removeReminder(params.id)
      return { response: 'The reminder was deleted.' }
    }
    const next = getNextReminderTime(series)
    if (!next) throw refuse(409, 'There are no more reminders in this series.')
    const day = toZonedDateTimeLocal(next, series.schedule.timezone).slice(0, 10)
    const skipped = [...series.skipped, day]
    changeReminderAndHistory(
      series.id,
      { skipped, next_instance_id: world.nextId() },
      'occurrence_skipped',
    )
    return { response: 'The next occurrence will be skipped.' }
  })

  /** Posts a reminder in a conversation. The app then confirms that the reminder was shown. */
  function postReminderInChat(id: number, thread_id: number, text: string) {
    const content = `⏰ **Reminder:** ${text}`
    const { id: message, created_at } = addMessage(thread_id, {
      role: 'assistant',
      message: content,
    })
    const presentation = { id: message, thread_id, content, created_at }
    due.set(id, { id, text, claim: randomUUID(), presentation })
  }

  /** Posts all due reminders in the open conversation. */
  function postDueRemindersInChat(threadId: number) {
    const now = Date.now()
    for (const reminder of getRemindersWithDeliveryStatus()) {
      const { id, message, delivery_type, resource_kind, delivered_at, series_status } = reminder
      if (delivery_type === 'email' || due.has(id) || series_status === 'paused') continue
      const time =
        resource_kind === 'series'
          ? getDueOccurrenceTime(reminder, now)
          : getNextReminderTime(reminder)
      if (!time || Date.parse(time) > now || (delivered_at && time <= delivered_at)) continue
      postReminderInChat(id, threadId, message)
    }
  }

  world.on('GET /api/reminders/check', ({ query }) => {
    const thread = Number(query.get('thread_id'))
    postDueRemindersInChat(thread)
    const here = [...due.values()].filter(({ presentation }) => presentation.thread_id === thread)
    return {
      chat_presentations: here.map(({ id, text, claim, presentation }) => ({
        ...presentation,
        role: 'assistant',
        presentation_kind: 'due',
        reminders: [{ id, message: text, delivery_claim_token: claim }],
      })),
    }
  })
  world.on('POST /api/reminders/:id/deliver', ({ params, json }) => {
    const id = Number(params.id)
    if (due.get(id)?.claim !== json<{ claim_token: string }>().claim_token)
      throw refuse(409, 'This reminder is delivered somewhere else.')
    due.delete(id)
    if (table.find(id))
      changeReminderAndHistory(id, { delivered_at: new Date().toISOString() }, 'delivered')
    return { status: 'succeeded' }
  })
  world.on('PATCH /api/reminders/:id/mark-acknowledged', () => {})

  const { registerSection, preferences } = world.use(dashboard)
  registerSection('reminders', () => {
    const until = dateTimeFromNow(7 * preferences.getPreferences().calendar_horizon_weeks, '23:59')
    return getRemindersWithDeliveryStatus()
      .flatMap((reminder) => {
        const isDone = reminder.delivered_at && reminder.resource_kind !== 'series'
        const next = isDone ? null : getNextReminderTime(reminder)
        return next && next <= until ? [{ id: reminder.id, message: reminder.message, next }] : []
      })
      .toSorted((a, b) => a.next.localeCompare(b.next))
      .map(({ next, ...shown }) => ({ ...shown, display_time: formatDateAndTime(next) }))
  })

  return {
    table: { ...table, remove: removeReminder },
    getCurrentReminders: getRemindersWithDeliveryStatus,
    getNextReminderTime,
    reschedule: rescheduleReminder,
    createReminder,
    saveReminder: saveReminderAndGetNextTime,
    deleteReminder,
    /** Posts a reminder in a conversation without storing it, for demonstrations. */
    presentDueReminder: (thread: number, text: string) =>
      postReminderInChat(world.nextId(), thread, text),
  }
}

interface Changes {
  options_action: ReminderChange['options_action']
  message: string
  minutes: number
  schedule: ReminderSchedule
  date: string
}

/**
 * Returns the time of the next occurrence of a repeating reminder if it is already due, or else
 * null. The next occurrence is the first one after the latest delivery or, if there was none yet,
 * after the creation of the reminder.
 */
function getDueOccurrenceTime(
  { schedule, skipped, delivered_at, history }: StoredReminder,
  now: number,
) {
  const since = delivered_at ?? history.at(-1)?.at ?? new Date(now).toISOString()
  const next = getNextScheduledTime(schedule, new Date(since), skipped)
  return next && next.getTime() <= now ? next.toISOString() : null
}
