import { deviceTimeZone, formatLocalIsoDate } from '../../../src/lib/time.ts'
import { toZonedDateTimeLocal } from '../../../src/lib/timeZones.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { convertCorrectionToCommand, addYesNoQuestion } from '../../assistant/next.ts'
import {
  AT_TIME,
  parseUpcomingDateRange,
  parseDateRange,
  moveToNextWeekIfPast,
  parseTimeOfDay,
  type Span,
} from '../../assistant/spans.ts'
import { capitalize } from '../../assistant/words.ts'
import { Refusal } from '../../world/refusal.ts'
import reminders from '../reminders/reminders.ts'
import calendarWorkspace from './calendarWorkspace.ts'
import type { StoredEvent } from './calendar.ts'
import { findFreeWorkingHours, type TimeRange } from './freeTimes.ts'

// How the assistant adds events to the user's calendar.

const HOUR_MS = 3_600_000

export interface PlannedEvent extends TimeRange {
  title: string
  isAllDay?: boolean
  /** How many minutes before the event a reminder is sent. */
  reminderMinutes?: number
  /** The goal or plan that the event is for. */
  link?: Pick<StoredEvent, 'link_kind' | 'link_id'>
  recurrence?: { frequency: 'daily' | 'weekly'; until: string }
}

/**
 * Adds an event to the user's calendar, with the rules of the event editor. If it overlaps with
 * another event, asks the user first.
 */
export function addAppointmentOrConfirmOverlap(turn: Turn, planned: PlannedEvent): Answer {
  try {
    return saveAppointmentAndAnswer(turn, planned, false)
  } catch (error) {
    if (!(error instanceof Refusal) || !error.message.startsWith('This overlaps')) throw error
    const [overlap = ''] = error.message.split('. ')
    const answer = addYesNoQuestion(
      { text: `${overlap}.` },
      'Should I add it anyway?',
      (nextTurn) => saveAppointmentAndAnswer(nextTurn, planned, true),
    )
    const handleTimeCorrectionReply = (nextTurn: Turn, words: string) => {
      const time =
        convertCorrectionToCommand(words) && moveTimeRange(planned, words, planned.isAllDay)
      return time ? addAppointmentOrConfirmOverlap(nextTurn, { ...planned, ...time }) : null
    }
    return { ...answer, next: { ...answer.next, reply: handleTimeCorrectionReply } }
  }
}

/**
 * Returns the new time of an event that the user wants to move. If `when` contains only a day, the
 * event keeps its time of day. If it contains only a time, the event keeps its day.
 */
export function moveTimeRange(
  { from, to }: TimeRange,
  when: string,
  isAllDay = false,
): TimeRange | null {
  const day = parseUpcomingDateRange(when)?.from
  const clock = isAllDay ? null : parseTimeOfDay(when)
  if (!day && !clock) return null
  const [date, time] = toZonedDateTimeLocal(new Date(from), deviceTimeZone()).split('T')
  const asked = `${day ?? date}T${clock ?? time}`
  const newStartTime = (isAllDay ? new Date(asked) : moveToNextWeekIfPast(when, asked)).getTime()
  return { from: newStartTime, to: newStartTime + to - from }
}

/**
 * Adds an event to the user's calendar. By default, it can overlap with others, because the user
 * has agreed to the time.
 */
export function saveAppointmentAndAnswer(
  turn: Turn,
  planned: PlannedEvent,
  allow_conflicts = true,
): Answer {
  const { title, from, to, isAllDay, recurrence, link, reminderMinutes } = planned
  const { saveEvent, getTimeZone, getDefaultCalendarId } = turn.world.use(calendarWorkspace)
  const toCalendarTime = (time: number) => toZonedDateTimeLocal(new Date(time), getTimeZone())
  const draft = {
    calendar_id: getDefaultCalendarId(),
    title: capitalize(title),
    start: toCalendarTime(from),
    end: toCalendarTime(to),
    all_day: Boolean(isAllDay),
    timezone: getTimeZone(),
    allow_conflicts,
    ...(recurrence && { recurrence }),
    ...link,
  }
  const { event } = saveEvent(draft, undefined)
  if (reminderMinutes)
    turn.world.use(reminders).table.add({
      message: event.summary,
      event_id: event.id,
      advance_minutes: reminderMinutes,
    })
  const reminded = reminderMinutes ? ` I’ll remind you ${reminderMinutes} minutes before.` : ''
  return {
    steps: ['Adding it to your calendar…'],
    text: `“${event.summary}” is on your calendar: ${formatTimeRange(planned, isAllDay)}.${reminded}`,
    events: [
      createOpenPanelEvent(turn, 'calendar'),
      createResourceChangedEvent('calendar', event.id),
    ],
  }
}

/**
 * Suggests a free hour for each title. If the user replies "yes", these events are added to the
 * calendar. If the user names another day, hours on that day are suggested.
 */
export function proposeAppointmentTimes(
  turn: Turn,
  titles: readonly string[],
  days: Span,
  link?: PlannedEvent['link'],
): Answer {
  const hours = findFreeWorkingHours(turn.world, days).flatMap(splitIntoHours)
  const planned = hours.slice(0, titles.length).map((hour, index): PlannedEvent => ({
    title: titles[index] ?? '',
    ...hour,
    ...(link && { link }),
  }))
  if (planned.length === 0) return { text: 'You don’t have a free hour then.' }
  const lines = planned.map((it) => `- ${formatTimeRange(it)}: ${it.title}`)
  const answer = addYesNoQuestion(
    { steps: ['Looking at your calendars…'], text: lines.join('\n') },
    'Should I add this to your calendar, or would another day be better?',
    (nextTurn) => addAppointmentsAndAnswer(nextTurn, planned),
  )
  const proposeTimesOnOtherDays = (nextTurn: Turn, replyText: string) => {
    const other = parseDateRange(replyText)
    return other && proposeAppointmentTimes(nextTurn, titles, other, link)
  }
  return { ...answer, next: { ...answer.next, reply: proposeTimesOnOtherDays } }
}

function addAppointmentsAndAnswer(turn: Turn, planned: readonly PlannedEvent[]): Answer {
  const answers = planned.map((it) => saveAppointmentAndAnswer(turn, it))
  return {
    text:
      answers.length === 1
        ? 'It’s on your calendar.'
        : `All ${answers.length} are on your calendar.`,
    events: answers.flatMap(({ events = [] }) => events.slice(-1)),
  }
}

/**
 * Parses the time of an event on the given day, such as "from 9 to 10", "Friday afternoon" or "at
 * ten". Defaults to the first free hour of that day.
 */
export function parseTimeRange(
  { world }: Turn,
  words: string,
  day: string,
): (TimeRange & { isAllDay?: boolean }) | null {
  const midnight = Date.parse(`${day}T00:00`)
  if (/\b(?:whole|all) day\b/i.test(words))
    return { from: midnight, to: midnight + 24 * HOUR_MS, isAllDay: true }
  const createTimeRange = (from: string, to?: string) => {
    const start = moveToNextWeekIfPast(words, `${day}T${from}`)
    const end = to ? Date.parse(`${formatLocalIsoDate(start)}T${to}`) : start.getTime() + HOUR_MS
    return { from: start.getTime(), to: end }
  }
  const [, first = '', last = ''] =
    /\b(?:from |(?=\d))([^\s–-]+(?: ?[ap]m)?) ?(?:-|–|to|until|till) ?(\S+(?: ?[ap]m)?)/i.exec(
      words,
    ) ?? []
  const [begin, end] = [first, last].map((time) => parseTimeOfDay(`at ${time}`))
  if (begin && end) return createTimeRange(begin, end)
  if (!AT_TIME.test(words)) {
    if (/\bafternoon\b/i.test(words)) return createTimeRange('13:00', '17:00')
    if (/\bmorning\b/i.test(words)) return createTimeRange('08:00', '12:00')
  }
  const time = parseTimeOfDay(words)
  if (time) return createTimeRange(time)
  const [free] = findFreeWorkingHours(world, { from: day, to: day }).flatMap(splitIntoHours)
  return free ?? null
}

/**
 * Returns how long before an event the user wants a reminder: 30 for "and remind me 30 minutes
 * before". Returns 0 if they don't want one.
 */
export function parseReminderMinutesBeforeEvent(words: string): number {
  if (!/\band remind me\b/i.test(words)) return 0
  const [, count, unit = ''] = /(\d+) (minute|hour|day)s? before/i.exec(words) ?? []
  const minutes = { minute: 1, hour: 60, day: 1440 }[unit.toLowerCase()] ?? 60
  return Number(count ?? 1) * minutes
}

/** Splits a time span into whole hours. */
export const splitIntoHours = ({ from, to }: TimeRange): TimeRange[] =>
  Array.from({ length: Math.floor((to - from) / HOUR_MS) }, (_, index) => ({
    from: from + index * HOUR_MS,
    to: from + (index + 1) * HOUR_MS,
  }))

export const formatWeekdayDate = (time: number) =>
  new Date(time).toLocaleDateString('en-US', { weekday: 'long', month: 'short', day: 'numeric' })
const formatTimeOfDay = (time: number) =>
  new Date(time).toLocaleTimeString('en-US', { hour: 'numeric', minute: '2-digit' })

export const formatTimeRange = ({ from, to }: TimeRange, isAllDay = false) =>
  isAllDay
    ? [...new Set([formatWeekdayDate(from), formatWeekdayDate(to - 1)])].join(' to ')
    : `${formatWeekdayDate(from)}, ${formatTimeOfDay(from)} to ${formatTimeOfDay(to)}`
