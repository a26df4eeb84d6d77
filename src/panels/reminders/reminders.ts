import {
  createClient,
  errorText,
  RequestError,
  type CallOptions,
  type Client,
} from '../../lib/http.ts'
import { createOnce } from '../../lib/retryIds.ts'
import { formatDate, parseServiceTime } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'
import type { ReminderSchedule } from './schedule.ts'

export interface Reminder {
  id: number | string
  message: string
  /** `series` repeats; anything else comes once. */
  resource_kind: string
  remind_at: string | null
  next_remind_at?: string | null
  series_status?: string | null
  /** The next occurrence of a series is a reminder of its own. */
  next_instance_id?: number | string | null
  /** The rule of a series in words. */
  recurrence_rule?: string | null
  delivery_type: string
  delivered_at: string | null
  completed_at?: string | null
  /** A series that belongs to a stored date has its times from there. */
  anchor_date_id?: number | string | null
  schedule_options?: { schedule?: Partial<ReminderSchedule> | null } | null
}

export type ReminderFilter = 'pending' | 'delivered' | 'all'
export type DeliveryType = 'both' | 'internal' | 'email'

export const DELIVERIES: { value: DeliveryType; label: string }[] = [
  { value: 'both', label: 'Chat + email' },
  { value: 'internal', label: 'Chat' },
  { value: 'email', label: 'Email' },
]

export interface NewReminder {
  message: string
  /** Local to the time zone of the schedule. */
  date: string
  delivery: DeliveryType
  schedule: ReminderSchedule
  planId: number | null
  /** The event before which it comes, and how long before. */
  eventReference: string
  advanceMinutes: number
  confirmDuplicate: boolean
}

export interface HistoryEvent {
  at: string
  action: string
}

interface Answer {
  response?: string
  card_status?: string
  tool_result?: { status?: string } | null
}

const client = createClient({
  errors: ['error', 'message', 'response'],
  fallback: (status) => `HTTP ${status}`,
  xhr: true,
})

/** All requests about reminders. */
export async function reminderRequest<Body extends object>(
  address: string,
  options: CallOptions = {},
  send: Client = client,
): Promise<Body & Answer> {
  const answer = await send<Body & Answer>(address, options)
  if (answer.card_status !== 'clarification' && answer.tool_result?.status !== 'failed')
    return answer
  // Its `message` may be the reminder's own text.
  const reason = errorText(answer, ['response']) ?? 'The reminder was not changed.'
  const failure = new RequestError(reason, 'refused', 200, answer)
  if (options.logAs) console.error(options.logAs, failure)
  throw failure
}

export async function loadReminders(signal: AbortSignal): Promise<Reminder[]> {
  const { reminders } = await reminderRequest<{ reminders?: Reminder[] }>('/api/reminders/list', {
    signal,
    logAs: '[Reminders] Fetch error:',
  })
  return reminders ?? []
}

const once = createOnce(client)

export function createReminder(reminder: NewReminder) {
  const json = {
    message: reminder.message.trim(),
    remind_at: reminder.date,
    delivery_type: reminder.delivery,
    schedule: { ...reminder.schedule, start: reminder.date },
    ...(reminder.planId !== null && { plan_id: reminder.planId }),
    confirm_duplicate: reminder.confirmDuplicate,
    ...(reminder.eventReference && {
      event_reference: reminder.eventReference,
      advance_minutes: reminder.advanceMinutes,
    }),
  }
  return reminderRequest('/api/reminders', { json, logAs: '[Reminders] Create error:' }, once)
}

type Id = Reminder['id']

export const saveReminderMessage = (id: Id, message: string) =>
  reminderRequest(path`/api/reminders/${id}/message`, {
    method: 'PUT',
    json: { message: message.trim() },
    logAs: '[Reminders] Update error:',
  })

export const rescheduleReminder = (id: Id, remind_at: string) =>
  reminderRequest(path`/api/reminders/${id}/reschedule`, {
    method: 'PATCH',
    json: { remind_at },
    logAs: '[Reminders] Reschedule error:',
  })

/** The whole series, where it is the id of one. */
export const deleteReminder = (id: Id) =>
  reminderRequest(path`/api/reminders/${id}`, {
    method: 'DELETE',
    logAs: '[Reminders] Delete error:',
  })

export const skipNextOccurrence = (instanceId: Id) =>
  reminderRequest(path`/api/reminders/${instanceId}`, {
    method: 'DELETE',
    logAs: '[Reminders] Skip occurrence error:',
  })

export function toggleSeriesPause(reminder: Reminder) {
  const action = isPaused(reminder) ? 'resume' : 'pause'
  return reminderRequest(path`/api/reminders/${reminder.id}/${action}`, {
    method: 'PATCH',
    logAs: `[Reminders] ${action} error:`,
  })
}

/** What can be done with a reminder that has come, or with the times of a series. */
export type OccurrenceChange =
  | { options_action: 'done' }
  | { options_action: 'snooze'; minutes: number }
  | { options_action: 'schedule'; schedule: ReminderSchedule }
  | { options_action: 'skip_date'; date: string }

/** Answers with the sentence of the service. */
export async function changeOccurrence(id: Id, change: OccurrenceChange): Promise<string> {
  const { response } = await reminderRequest(path`/api/reminders/${id}/message`, {
    method: 'PUT',
    json: change,
  })
  return response || 'Saved.'
}

export async function loadReminderHistory(id: Id, signal?: AbortSignal): Promise<HistoryEvent[]> {
  const { history } = await reminderRequest<{ history?: HistoryEvent[] }>('/api/reminders/list', {
    query: { history_id: id },
    signal,
  })
  return history ?? []
}

export interface PlanChoice {
  id: number
  name: string
}

export async function loadPlanChoices(signal: AbortSignal): Promise<PlanChoice[]> {
  const { plans } = await reminderRequest<{ plans?: unknown }>('/api/plans', {
    query: { status_filter: 'all' },
    signal,
  })
  return Array.isArray(plans) ? plans.filter(isPlanChoice) : []
}

const isPlanChoice = (plan: Partial<PlanChoice> | null): plan is PlanChoice =>
  Number.isInteger(plan?.id) && typeof plan?.name === 'string'

export interface EventChoice {
  reference: string
  name: string
  start?: string
}

/** Those lists that the answer has, and what it says about them. */
export interface EventChoices {
  connections?: EventChoice[]
  calendars?: EventChoice[]
  events?: EventChoice[]
  coverage?: string
  note?: string
}

export const loadEventChoices = (
  chosen: { connection?: string; calendar?: string; from?: string },
  signal: AbortSignal,
) =>
  reminderRequest<EventChoices>('/api/reminders/list', {
    query: {
      options_action: 'calendar_events',
      connection_uuid: chosen.connection || null,
      calendar_id: chosen.calendar || null,
      from_date: chosen.from || null,
    },
    signal,
  })

export const isSeries = ({ resource_kind }: Reminder) => resource_kind === 'series'
export const isPaused = ({ series_status }: Reminder) => series_status === 'paused'
export const isDelivered = ({ delivered_at }: Reminder) => Boolean(delivered_at)

/** When it comes next. */
export const nextTime = (reminder: Reminder): string | null =>
  (isSeries(reminder) ? reminder.next_remind_at : reminder.remind_at) || null

export const reminderInstant = (time: string | null | undefined) => parseServiceTime(time)

/** "Dec 23, 2026, 8:30 AM"; what nobody can read stands as it came. */
export function formatReminderDateTime(time: string | null | undefined): string {
  const date = reminderInstant(time)
  if (!date) return time ?? ''
  return formatDate(date, {
    month: 'short',
    day: 'numeric',
    year: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })
}

export interface Countdown {
  text: string
  tone: 'due' | 'soon' | 'today' | 'later'
}

const HOUR = 3600
const DAY = 24 * HOUR

export function reminderCountdown(time: number, now: number): Countdown {
  const seconds = Math.floor((time - now) / 1000)
  const [days, hours, minutes] = [DAY, HOUR, 60].map((unit) => Math.floor(seconds / unit))
  if (seconds <= 0) return { text: 'Due', tone: 'due' }
  if (seconds < HOUR) return { text: `${minutes}m ${seconds % 60}s`, tone: 'soon' }
  if (seconds < DAY) return { text: `${hours}h ${minutes! % 60}m`, tone: 'today' }
  return { text: `${days}d ${hours! % 24}h`, tone: 'later' }
}

export const reminderMatches = (filter: ReminderFilter) => (reminder: Reminder) =>
  filter === 'all' || isDelivered(reminder) === (filter === 'delivered')
