import { createHttpClient, RequestError } from '../../lib/http.ts'
import { getResponseErrorText } from '../../lib/errorResponses.ts'
import {
  anyId,
  toObjectOrEmpty,
  id,
  list,
  optional,
  object,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import { readReminderSchedule, type ReminderSchedule } from './schedule.ts'

const readReminder = object({
  id: anyId,
  message: text,
  /**
   * Type of the reminder: `series` if it's recurring. Any other value means that it's a one-time
   * reminder.
   */
  resource_kind: text,
  remind_at: text,
  next_remind_at: text,
  series_status: text,
  /**
   * Id of the next occurrence, if the reminder is recurring. Each occurrence is a separate
   * reminder.
   */
  next_instance_id: optional(anyId),
  /** Describes in words when a recurring reminder is repeated. */
  recurrence_rule: text,
  delivery_type: text,
  delivered_at: text,
  completed_at: text,
  /**
   * Id of the saved date, such as a birthday, that the series depends on. The schedule of such a
   * series can't be edited.
   */
  anchor_date_id: optional(anyId),
  schedule_options: object({ schedule: readReminderSchedule }),
})
export type Reminder = Read<typeof readReminder>

export type ReminderFilter = 'pending' | 'delivered' | 'all'
export type DeliveryType = 'both' | 'internal' | 'email'

export const DELIVERIES: { value: DeliveryType; label: string }[] = [
  { value: 'both', label: 'Chat + email' },
  { value: 'internal', label: 'Chat' },
  { value: 'email', label: 'Email' },
]

export const TIME_HAS_PASSED_ERROR = 'This time has passed. Choose a later one.'

export interface NewReminder {
  message: string
  /** When the reminder is first sent: a local time in the time zone of the schedule. */
  date: string
  delivery: DeliveryType
  schedule: ReminderSchedule
  planId: number | null
  /**
   * Reference (ID) of the calendar event before which the reminder is sent. `advanceMinutes` is how
   * long before the event.
   */
  eventReference: string
  advanceMinutes: number
  confirmDuplicate: boolean
}

/**
 * Client for all requests about reminders. The service reports some errors with a successful status
 * code. For these, `isSuccess` throws an error with the reason, instead of returning false.
 */
export const reminderRequest = createHttpClient({
  errorMessageSources: ['error', 'message', 'response'],
  fallbackMessage: (status) => `HTTP ${status}`,
  sendsXhrHeader: true,
  isSuccess(answer) {
    const hasFailed = toObjectOrEmpty(answer['tool_result'])['status'] === 'failed'
    if (answer['card_status'] !== 'clarification' && !hasFailed) return true
    // `message` may contain the text of the reminder, so it isn't used as the error.
    const reason = getResponseErrorText(answer, ['response']) ?? 'The reminder was not changed.'
    throw new RequestError(reason, 'refused', 200, answer)
  },
})

export async function loadReminders(signal: AbortSignal) {
  const { reminders } = await reminderRequest('/api/reminders/list', {
    signal,
    read: object({ reminders: list(readReminder) }),
    logPrefix: '[Reminders] Fetch error:',
  })
  return reminders
}

const idempotentRequest = createIdempotentClient(reminderRequest)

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
  return idempotentRequest.create('/api/reminders', {
    json,
    logPrefix: '[Reminders] Create error:',
  })
}

type Id = Reminder['id']

export const saveReminderMessage = (id: Id, message: string) =>
  reminderRequest(path`/api/reminders/${id}/message`, {
    method: 'PUT',
    json: { message: message.trim() },
    logPrefix: '[Reminders] Update error:',
  })

export const rescheduleReminder = (id: Id, remind_at: string) =>
  reminderRequest(path`/api/reminders/${id}/reschedule`, {
    method: 'PATCH',
    json: { remind_at },
    logPrefix: '[Reminders] Reschedule error:',
  })

/** Deletes a reminder. If the id belongs to a series, deletes the whole series. */
export const deleteReminder = (id: Id) =>
  reminderRequest(path`/api/reminders/${id}`, {
    method: 'DELETE',
    logPrefix: '[Reminders] Delete error:',
  })

/** Skips one occurrence of a series by deleting it. Each occurrence is a separate reminder. */
export const skipNextOccurrence = (instanceId: Id) =>
  reminderRequest(path`/api/reminders/${instanceId}`, {
    method: 'DELETE',
    logPrefix: '[Reminders] Skip occurrence error:',
  })

export function toggleSeriesPause(reminder: Reminder) {
  const action = isReminderSeriesPaused(reminder) ? 'resume' : 'pause'
  return reminderRequest(path`/api/reminders/${reminder.id}/${action}`, {
    method: 'PATCH',
    logPrefix: `[Reminders] ${action} error:`,
  })
}

/**
 * Possible changes to a reminder that was already delivered, or to the schedule of a recurring
 * reminder.
 */
export type ReminderChange =
  | { options_action: 'done' }
  | { options_action: 'snooze'; minutes: number }
  | { options_action: 'schedule'; schedule: ReminderSchedule }
  | { options_action: 'skip_date'; date: string }

/**
 * Sends a change to a delivered reminder or to a series, and returns the message from the service. The
 * endpoint is the same as for changing the text of a reminder.
 */
export async function sendReminderChange(reminderId: Id, change: ReminderChange): Promise<string> {
  const { response } = await reminderRequest(path`/api/reminders/${reminderId}/message`, {
    method: 'PUT',
    json: change,
    read: object({ response: text }),
  })
  return response || 'Saved.'
}

export async function loadReminderHistory(id: Id, signal?: AbortSignal) {
  const { history } = await reminderRequest('/api/reminders/list', {
    query: { history_id: id },
    signal,
    read: object({ history: list(object({ at: text, action: text })) }),
  })
  return history
}

export async function loadPlansForReminder(signal: AbortSignal) {
  const { plans } = await reminderRequest('/api/plans', {
    query: { status_filter: 'all' },
    signal,
    read: object({ plans: list(object({ id, name: textId })) }),
  })
  return plans
}

const readChoice = object({ reference: textId, name: text, start: text })
export type EventChoice = Read<typeof readChoice>

/**
 * Calendar accounts, calendars and events to choose from. Lists that weren't requested are null.
 */
const readChoices = object({
  connections: optional(list(readChoice)),
  calendars: optional(list(readChoice)),
  events: optional(list(readChoice)),
  coverage: text,
  note: text,
})

export const loadCalendarEventChoices = (
  selection: { connection?: string; calendar?: string; from?: string },
  signal: AbortSignal,
) =>
  reminderRequest('/api/reminders/list', {
    query: {
      options_action: 'calendar_events',
      connection_uuid: selection.connection || null,
      calendar_id: selection.calendar || null,
      from_date: selection.from || null,
    },
    signal,
    read: readChoices,
  })

export const isRecurringSeries = ({ resource_kind }: Reminder) => resource_kind === 'series'
export const isReminderSeriesPaused = ({ series_status }: Reminder) => series_status === 'paused'
export const isReminderDelivered = ({ delivered_at }: Reminder) => Boolean(delivered_at)

/**
 * Returns the time of a one-time reminder, even if it was already delivered, or the next time of a
 * recurring one. Empty if a recurring reminder has no next time.
 */
export const getNextReminderTime = (reminder: Reminder): string =>
  isRecurringSeries(reminder) ? reminder.next_remind_at : reminder.remind_at

export const createReminderFilter = (filter: ReminderFilter) => (reminder: Reminder) =>
  filter === 'all' || isReminderDelivered(reminder) === (filter === 'delivered')
