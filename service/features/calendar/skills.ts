/*
 * Answers typed requests about the calendar: showing free time, adding single or repeating events,
 * planning tasks, and moving or canceling events. Each skill pairs a pattern with an answer
 * function, which receives the turn and then the pattern's captured groups. It returns null when
 * the request turns out to be about something else. Requests to cancel or move share
 * findMentionedEvents, which turns words into events, and new events go through the helpers of
 * planning.ts. Follow-up questions carry their state in callbacks that run with the next turn, so
 * nothing is canceled before the user agrees.
 */
import { formatLocalIsoDate } from '../../../src/lib/time.ts'
import { addDaysToIsoDate } from '../../../src/lib/timeZones.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { findTopicsInSentence } from '../../assistant/lookUp.ts'
import { findRowsByName } from '../../assistant/findRowsByName.ts'
import { askForDetails, addYesNoQuestion } from '../../assistant/next.ts'
import {
  askToIgnoreDateException,
  parseRepeatSchedule,
  type Repeats,
} from '../../assistant/repeats.ts'
import type { Skill } from '../../assistant/skills.ts'
import {
  parseUpcomingDateRange,
  parseDateRangeIfOnlyTime,
  parseDateRange,
  parseTimeOfDay,
  findUnclearTimes,
  removeDateException,
  removeTimePhrases,
} from '../../assistant/spans.ts'
import { findNamesAndQuotedTexts } from '../../assistant/words.ts'
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'
import dailyTasks from '../daily-tasks/tasks.ts'
import calendarWorkspace from './calendarWorkspace.ts'
import calendar from './calendar.ts'
import { findFreeWorkingHours, type TimeRange } from './freeTimes.ts'
import {
  formatWeekdayDate,
  formatTimeRange,
  parseReminderMinutesBeforeEvent,
  moveTimeRange,
  proposeAppointmentTimes,
  addAppointmentOrConfirmOverlap,
  parseTimeRange,
  saveAppointmentAndAnswer,
} from './planning.ts'

/**
 * Times are calculated in milliseconds here. They become ISO text only when an event is stored.
 */
const HOUR_MS = 3_600_000

const skills: Skill[] = [
  {
    example: 'When am I free on Friday?',
    pattern: /^(?:when|which|am i|is|are we|do i|what time)\b.*\b(?:free|available|fewest)\b/i,
    answer(turn) {
      // The service doesn't know the free times of other people, so don't answer questions such as
      // "Is Dana free?".
      const whose = /\b(?:is|are) .+? (?:free|available)\b/i.exec(turn.text)?.[0]
      // The match ends at "free" or "available", so a name later in the sentence doesn't count.
      if (whose && findNamesAndQuotedTexts(whose).length > 0) return null
      // Without a date in the question, this covers today and the six days after it.
      const days = parseDateRange(turn.text) ?? { from: dateFromNow(0), to: dateFromNow(6) }
      const free = findFreeWorkingHours(turn.world, days)
      const lines = free.slice(0, 8).map((time) => `- ${formatTimeRange(time)}`)
      // "Fewest" asks for the day with the fewest appointments, which is answered with the day
      // that has the most free time. If nothing is free, this is undefined and the text below says
      // so.
      const most = /\bfewest\b/i.test(turn.text) ? findDayWithMostFreeTime(free) : undefined
      return {
        steps: ['Looking at your calendars…'],
        text: most
          ? `${most} has the most free time.`
          : lines.length > 0
            ? `You’re free:\n\n${lines.join('\n')}`
            : 'You don’t have a free half hour then, at least not during working hours (Monday to Friday, 8 AM to 5 PM).',
        events: [createOpenPanelEvent(turn, 'calendar')],
      }
    },
  },
  {
    example: 'Find an hour with Dana next week and put it on my calendar',
    pattern: /^find (?:an hour|a time|time|a slot) (?:with|for) (.+)$/i,
    answer(turn, words = '') {
      const days = parseDateRange(turn.text) ?? { from: dateFromNow(1), to: dateFromNow(7) }
      // Takes the first slot that lasts at least an hour. Only the first hour of it is offered: a
      // slot from 9:00 to 11:30 gives 9:00 to 10:00.
      const [free] = findFreeWorkingHours(turn.world, days).filter(
        ({ from, to }) => to - from >= HOUR_MS,
      )
      if (!free) return { text: 'You don’t have a free hour then.' }
      // Cuts off the instruction at the end, so that "Dana next week and put it on my calendar"
      // becomes "Dana next week" before the time phrase is removed too.
      const who = parseEventTitle(words.replace(/ and (?:put|add)\b.*/i, ''))
      const title = `Meeting with ${who}`
      const time = { from: free.from, to: free.from + HOUR_MS }
      // The title and time are kept in the callback, because the next turn contains only the
      // reply. The event is saved only after a yes.
      return addYesNoQuestion(
        { steps: ['Looking at your calendars…'], text: `**${formatTimeRange(time)}** is free.` },
        `Should I add “${title}” then?`,
        (nextTurn) => saveAppointmentAndAnswer(nextTurn, { title, ...time }),
      )
    },
  },
  {
    example: 'Fit my open tasks into the free time in my calendar tomorrow',
    pattern:
      /^(?:(?:fit|put) (?:all )?my (?:open )?tasks (?:into|in|on)\b.*\b(?:calendar|free)\b|(?:help me )?plan my week$)/i,
    answer(turn) {
      const days = parseDateRange(turn.text) ?? { from: dateFromNow(1), to: dateFromNow(1) }
      const openTasks = turn.world
        .use(dailyTasks)
        .all()
        .filter((it) => !it.completed_at)
      return proposeAppointmentTimes(
        turn,
        openTasks.map(({ title }) => title),
        days,
      )
    },
  },
  {
    example: 'Add a crew meeting every Monday at 7 a.m.',
    pattern:
      /^(?:(?:every|each) [^,:]+: (.+)|(?:add|create|set up) an? ((?:\w+ )?(?:appointment|call|event|meeting|visit) (?:every|each) .+))$/i,
    // Only one of the two groups matches, and the other falls back to an empty string. "Every
    // Monday: crew meeting" gives the title directly, while "Add a crew meeting every Monday"
    // gives words from which the schedule must still be removed.
    answer(turn, titleAtEnd = '', titleAndTime = '') {
      const title = titleAtEnd || parseEventTitle(titleAndTime)
      const repeats = parseRepeatSchedule(turn.text)
      return repeats && addRecurringEvent(turn, turn.text, title, repeats)
    },
  },
  {
    example: 'Schedule a visit at Milton Bakery on Friday at ten',
    pattern:
      /^(?:(?:schedule|book|block|reserve) |(?:add|create|make|plan|i have) an? (?:new )?(?:(?:appointment|event|meeting(?=:))(?::| called| for)? |(?=(?:meeting|(?:site )?visit) (?!notes?\b)))|(?:put|add) (?=.* (?:in|on|to) (?:my|the) calendar))(.+)$/i,
    answer: scheduleAppointment,
  },
  {
    example: 'Cancel tomorrow’s site visit',
    pattern: /^(?:cancel|skip|call off) (.+)$/i,
    answer(turn, words = '') {
      if (!isAboutAppointments(turn)) return null
      // The date is read from the captured words and narrows the search, so "tomorrow’s site
      // visit" only looks at tomorrow.
      const events = findMentionedEvents(turn, words, parseDateRange(words))
      const [event] = events
      if (!event) return explainAppointmentNotFound(turn)
      // Asks about the whole list only if the words name no particular event. Otherwise the
      // earliest match is used, because the events are sorted by start.
      return meansAllEvents(words) && events.length > 1
        ? askBeforeCancelingEvents(events)
        : askBeforeCancelingEvent(event)
    },
  },
  {
    example: 'Move my meeting with Dana Whitfield to Thursday',
    pattern: /^(?:move|postpone|reschedule|change) (.+) to (.+)$/i,
    answer(turn, words = '', when = '') {
      // The text after "to" must be a date or a time. Without this test, a sentence such as
      // "change the title to Gutters" would be treated as a move.
      if (!(parseUpcomingDateRange(when) ?? parseTimeOfDay(when)) || !isAboutAppointments(turn))
        return null
      const [event, ...others] = findMentionedEvents(turn, words, parseDateRange(words))
      if (!event) return explainAppointmentNotFound(turn)
      // Keeps the original "when", because a reply that only picks one of the events no longer
      // contains it.
      const moveChosenEvent = (nextTurn: Turn, appointment: Appointment) =>
        moveAppointment(nextTurn, appointment, when)
      if (others.length === 0) return moveChosenEvent(turn, event)
      return {
        text: `Which one do you mean?\n\n${formatEventList([event, ...others])}`,
        next: {
          choices: [event, ...others].map((it) => ({
            title: it.summary,
            answer: (nextTurn) => moveChosenEvent(nextTurn, it),
          })),
        },
      }
    },
  },
]
export default skills

/**
 * Adds an hour-long event that repeats daily or weekly for a year. If the words contain a date
 * exception, it first asks whether to ignore it, and then calls itself with the remaining words.
 */
function addRecurringEvent(turn: Turn, words: string, title: string, repeats: Repeats): Answer {
  const { frequency, interval, weekdays, time } = repeats
  // A stored series has one frequency and no interval or list of weekdays, so "every two weeks"
  // and "every Monday and Thursday" are refused instead of being stored as something else.
  if (!['days', 'weeks'].includes(frequency) || interval > 1 || weekdays.length > 1)
    return {
      text: 'Calendar events can only repeat daily or weekly. Choose one of these, or ask me for a reminder instead.',
    }
  // The schedule is parsed again from the words that are left. If they no longer contain one, the
  // schedule that was already understood is kept.
  const offered = askToIgnoreDateException(words, (nextTurn, left) =>
    addRecurringEvent(
      nextTurn,
      left,
      removeDateException(title),
      parseRepeatSchedule(left) ?? repeats,
    ),
  )
  if (offered) return offered
  // Days until the first event, with Sunday as 0. On a Wednesday (3), a Monday series (1) starts
  // in (1 - 3 + 7) % 7 = 5 days. Adding 7 avoids a negative remainder. The result is 0 if today is
  // that weekday or no weekday is given.
  const ahead = weekdays.length === 0 ? 0 : ((weekdays[0] ?? 0) - new Date().getDay() + 7) % 7
  const from = Date.parse(dateTimeFromNow(ahead, time))
  return addAppointmentOrConfirmOverlap(turn, {
    title,
    from,
    to: from + HOUR_MS,
    recurrence: { frequency: frequency === 'days' ? 'daily' : 'weekly', until: dateFromNow(365) },
  })
}

/**
 * Adds a single appointment. If the day is missing, it asks for it and calls itself with the
 * completed description.
 */
function scheduleAppointment(turn: Turn, appointmentDescription = ''): Answer | null {
  // Ignore "schedule it": it refers to the previous answer, for example to a newsletter.
  if (!canBeAboutCalendar(turn.text) || /^(?:it|this|that|me|us)\b/i.test(appointmentDescription))
    return null
  // Exceptions are removed first, so that an excluded date isn't taken for the day of the
  // appointment.
  const day = parseUpcomingDateRange(removeDateException(appointmentDescription))?.from
  // Only a clear request such as "schedule a visit" leads to a question about the time. Other
  // sentences return null. The reply must consist of a time only. It is appended to the
  // description, so "a visit with Dana" and "Friday at ten" become "a visit with Dana, Friday at
  // ten". An unclear time in the first description is dropped, so that it doesn't compete with the
  // reply.
  if (!day)
    return /^(?:schedule|book|(?:add|create|make)(?= an? (?:new )?(?:appointment|event|meeting)\b)) an? /i.test(
      turn.text,
    )
      ? askForDetails(['when should it be'], (nextTurn, when) =>
          parseDateRangeIfOnlyTime(when)
            ? scheduleAppointment(
                nextTurn,
                `${appointmentDescription.replace(findUnclearTimes(appointmentDescription)[0] ?? '', '')}, ${when}`,
              )
            : null,
        )
      : null
  const title = parseEventTitle(appointmentDescription)
  // No result means that the day has no free hour, which the last branch reports.
  const time = parseTimeRange(turn, appointmentDescription, day)
  return time
    ? addAppointmentOrConfirmOverlap(turn, {
        title,
        ...time,
        reminderMinutes: parseReminderMinutesBeforeEvent(appointmentDescription),
      })
    : { text: 'You don’t have a free hour then.', events: [createOpenPanelEvent(turn, 'calendar')] }
}

/**
 * Returns whether a text can be about appointments: the first topic that it mentions is
 * appointments or meetings, or it mentions no topic at all. "Schedule the newsletter" is about
 * something else.
 */
function canBeAboutCalendar(text: string): boolean {
  const [topic] = findTopicsInSentence(text)
  return !topic || ['appointments', 'meetings'].includes(topic.called)
}

/**
 * Returns whether a request can be about an appointment. "Cancel it" can't if "it" refers to
 * another kind of record, such as logged hours, even if an appointment has the same title.
 */
const isAboutAppointments = ({ text, about = 'appointments' }: Turn) =>
  about === 'appointments' && canBeAboutCalendar(text)

/**
 * Gets the title out of a request: "a visit at Milton Bakery on my calendar" becomes "visit at
 * Milton Bakery". The reminder clause goes first, because it can contain a time of its own.
 * Trimming must come before the quotes are removed, because that pattern only matches quotes at
 * both ends of the text.
 */
const parseEventTitle = (words: string) =>
  removeTimePhrases(words.replace(/ and remind me\b.*/i, ''))
    .replace(/ (?:in|on|to) (?:my|the) calendar\b/i, '')
    .replace(/^(?:an?|the|for) /i, '')
    .trim()
    .replace(/^["“](.+)["”]$/, '$1')

/**
 * Moves an event right away, without a question. A single event is changed in place, but one day
 * of a series is copied to a new event and then canceled in the series.
 */
function moveAppointment(turn: Turn, event: Appointment, when: string): Answer {
  const { summary, isAllDay } = event
  const time = moveTimeRange(event, when, isAllDay)
  if (!time)
    return { text: `“${summary}” takes up the whole day. You can change that in your calendar.` }
  const { from, to } = time
  const day = formatLocalIsoDate(new Date(from))
  // All-day events are stored as local dates and others as exact times. Rounding keeps the number
  // of days right when the clocks change: two days that last 47 hours give 47 / 24 = 1.96, which
  // is rounded to 2.
  const times = isAllDay
    ? { start: day, end: addDaysToIsoDate(day, Math.round((to - from) / (24 * HOUR_MS))) }
    : { start: new Date(from).toISOString(), end: new Date(to).toISOString() }
  const { events } = turn.world.use(calendar)
  const existing = events.get(event.id)
  // The copy keeps details such as the location, but must not repeat, inherit canceled days or
  // reuse the request key of the series. The id is that of the copy or of the changed event, so
  // the change event below names the record that now holds the new time.
  const { id } = event.occurrence
    ? events.add({ ...existing, ...times, recurrence: null, cancelled: [], request_key: null })
    : events.change(existing.id, times)
  // The moved day is a new event now, so remove the old day from the series. The other days of the
  // series don't change.
  if (event.occurrence) turn.world.use(calendarWorkspace).cancelEvent(existing.id, event.occurrence)
  return {
    text: `“${summary}” is on ${formatTimeRange({ from, to }, isAllDay)} now.`,
    events: [createOpenPanelEvent(turn, 'calendar'), createResourceChangedEvent('calendar', id)],
  }
}

/**
 * Derived from the search, so it follows whatever fields getVisibleEvents returns.
 */
type Appointment = ReturnType<typeof findMentionedEvents>[number]

const formatEventList = (events: readonly Appointment[]) =>
  events.map((it) => `- **${it.summary}**: ${formatTimeRange(it, it.isAllDay)}`).join('\n')

const askBeforeCancelingEvent = (event: Appointment): Answer =>
  addYesNoQuestion(
    {
      text: `**${event.summary}**, ${formatTimeRange(event, event.isAllDay)}, would be canceled.`,
    },
    'Should I cancel it?',
    ({ world }) => {
      // Passing the occurrence limits the cancellation to that day of a series.
      world.use(calendarWorkspace).cancelEvent(event.id, event.occurrence)
      return { text: 'It’s canceled.', events: [createResourceChangedEvent('calendar', event.id)] }
    },
  )

/**
 * A yes cancels every event in the list. Choosing one of them instead leads to the separate
 * question about that event, so a choice alone cancels nothing.
 */
const askBeforeCancelingEvents = (events: readonly Appointment[]): Answer =>
  addYesNoQuestion(
    {
      text: `These would be canceled:\n\n${formatEventList(events)}`,
      next: {
        choices: events.map((it) => ({
          title: it.summary,
          answer: () => askBeforeCancelingEvent(it),
        })),
      },
    },
    'Should I cancel all of them?',
    ({ world }) => {
      for (const { id, occurrence } of events)
        world.use(calendarWorkspace).cancelEvent(id, occurrence)
      return {
        text: 'They’re canceled.',
        events: events.map(({ id }) => createResourceChangedEvent('calendar', id)),
      }
    },
  )

/**
 * Removes times and words such as "appointments" or "meeting". Only "my" is left of "my
 * appointments tomorrow".
 */
const removeTimeAndAppointmentWords = (words: string) =>
  removeTimePhrases(words).replaceAll(/\b(?:appointments?|meetings?|site)\b/gi, '')
/**
 * Requires a date as well, so that "cancel my appointments" without one doesn't select everything.
 * "My appointments tomorrow" leaves only "my" and counts as all, but "crew meeting tomorrow"
 * leaves "crew" and doesn't.
 */
const meansAllEvents = (words: string) =>
  parseDateRange(words) !== null &&
  /^(?:\W|all|my|our|the|of)*$/i.test(removeTimeAndAppointmentWords(words))

/**
 * Finds the editable events that the words can refer to. Of events with the same name, only the
 * next one is included.
 */
function findMentionedEvents(
  { world }: Turn,
  words: string,
  span: ReturnType<typeof parseDateRange>,
) {
  // Dates are read as local time, from the start of the first day to 23:59 on the last. Without a
  // date, the search runs from now until 60 days ahead.
  const from = span ? Date.parse(`${span.from}T00:00`) : Date.now()
  const to = span ? Date.parse(`${span.to}T23:59`) : from + 60 * 24 * HOUR_MS
  // The order by start matters below, where the first match is taken to be the next event.
  const upcomingEvents = world
    .use(calendarWorkspace)
    .getVisibleEvents({ from, to })
    .filter(({ can_edit }) => can_edit)
    .toSorted((a, b) => a.from - b.from)
  // Leaves out events that began before the span. A storm watch from 21:00 to 02:00 isn't included
  // when only its second day is meant.
  if (meansAllEvents(words)) return upcomingEvents.filter((event) => event.from >= from)
  const name = removeTimeAndAppointmentWords(words)
  // "Next" is a position, not part of the name, so it is noted here and then removed. "My next
  // appointment" leaves no name and matches any event, while "next crew meeting" still searches
  // for "crew".
  const isNext = /\bnext\b/i.test(name)
  const eventName = name.replace(/^\W*(?:the|my|our)\b/i, '').replace(/\bnext\b/i, '')
  const isAny = isNext && !/\w/.test(eventName)
  const found = isAny
    ? upcomingEvents
    : findRowsByName(upcomingEvents, eventName, ({ summary }) => summary)
  // The next event has to start in the future and at a set time. All-day events and those already
  // under way are skipped.
  if (isNext)
    return found
      .filter((event) => !event.isAllDay && event.from >= Math.max(from, Date.now()))
      .slice(0, 1)
  // Keeps the first event for each summary, so a weekly safety talk counts once and doesn't lead
  // to a question about which one is meant.
  return found.filter(
    ({ summary }, index) => found.findIndex((it) => it.summary === summary) === index,
  )
}

/**
 * Says that the calendar has no such appointment. Returns null if the request doesn't mention a
 * known topic, because it may not be about the calendar.
 */
const explainAppointmentNotFound = (turn: Turn): Answer | null =>
  findTopicsInSentence(turn.text).length === 0
    ? null
    : {
        text: 'I couldn’t find that appointment on your calendar.',
        events: [createOpenPanelEvent(turn, 'calendar')],
      }

/** Returns the day with the most free time. */
function findDayWithMostFreeTime(free: readonly TimeRange[]): string | undefined {
  // Adds up milliseconds per day, because a day can have several free slots: 8:00 to 10:00 and
  // 13:00 to 17:00 make six hours. On a tie, the day that comes first in the list wins, because
  // sorting is stable. An empty list gives undefined.
  const hours = new Map<string, number>()
  for (const { from, to } of free)
    hours.set(formatWeekdayDate(from), (hours.get(formatWeekdayDate(from)) ?? 0) + to - from)
  return [...hours].toSorted(([, a], [, b]) => b - a)[0]?.[0]
}
