import { localDate } from '../../../src/lib/time.ts'
import { addDaysToIsoDate } from '../../../src/lib/zones.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import { topicsIn } from '../../assistant/lookUp.ts'
import { calledSo } from '../../assistant/named.ts'
import { askFirst, offer } from '../../assistant/next.ts'
import { offerEveryTime, repeatsOf, type Repeats } from '../../assistant/repeats.ts'
import type { Skill } from '../../assistant/skills.ts'
import {
  comingOf,
  dayAlone,
  spanOf,
  timeOf,
  unclearIn,
  withoutException,
  withoutTimes,
} from '../../assistant/spans.ts'
import { namesIn } from '../../assistant/words.ts'
import { dateFromNow, daysFromNow } from '../../company/dates.ts'
import dailyTasks from '../daily-tasks/tasks.ts'
import calendarWorkspace from './calendarWorkspace.ts'
import calendar from './calendar.ts'
import { freeTimes, type Stretch } from './freeTimes.ts'
import { dayOf, inWords, leadIn, movedTo, proposeTimes, put, timeIn, write } from './planning.ts'

const HOUR = 3_600_000

const skills: Skill[] = [
  {
    example: 'When am I free on Friday?',
    pattern: /^(?:when|which|am i|is|are we|do i|what time)\b.*\b(?:free|available|fewest)\b/i,
    answer(turn) {
      // The free times of other people aren't known.
      const whose = /\b(?:is|are) .+? (?:free|available)\b/i.exec(turn.text)?.[0]
      if (whose && namesIn(whose).length > 0) return null
      const days = spanOf(turn.text) ?? { from: dateFromNow(0), to: dateFromNow(6) }
      const free = freeTimes(turn.world, days)
      const lines = free.slice(0, 8).map((time) => `- ${inWords(time)}`)
      const most = /\bfewest\b/i.test(turn.text) ? emptiest(free) : undefined
      return {
        steps: ['Looking at your calendars…'],
        text: most
          ? `${most} has the most free time.`
          : lines.length > 0
            ? `You’re free:\n\n${lines.join('\n')}`
            : 'You don’t have a free half hour then during your working hours, Monday to Friday from 8 to 5.',
        events: [openPanel(turn, 'calendar')],
      }
    },
  },
  {
    example: 'Find an hour with Dana next week and put it in my calendar',
    pattern: /^find (?:an hour|a time|time|a slot) (?:with|for) (.+)$/i,
    answer(turn, wanted = '') {
      const days = spanOf(turn.text) ?? { from: dateFromNow(1), to: dateFromNow(7) }
      const [free] = freeTimes(turn.world, days).filter(({ from, to }) => to - from >= HOUR)
      if (!free) return { text: 'You don’t have a free hour in that time.' }
      const who = titleIn(wanted.replace(/ and (?:put|add)\b.*/i, ''))
      const title = `Meeting with ${who}`
      const time = { from: free.from, to: free.from + HOUR }
      return offer(
        { steps: ['Looking at your calendars…'], text: `**${inWords(time)}** is free.` },
        `Should I put “${title}” there?`,
        (later) => write(later, { title, ...time }),
      )
    },
  },
  {
    example: 'Fit my open tasks into the free time in my calendar tomorrow',
    pattern:
      /^(?:(?:fit|put) (?:all )?my (?:open )?tasks (?:into|in|on)\b.*\b(?:calendar|free)\b|(?:help me )?plan my week$)/i,
    answer(turn) {
      const days = spanOf(turn.text) ?? { from: dateFromNow(1), to: dateFromNow(1) }
      const open = turn.world
        .use(dailyTasks)
        .all()
        .filter((it) => !it.completed_at)
      return proposeTimes(
        turn,
        open.map(({ title }) => title),
        days,
      )
    },
  },
  {
    example: 'Every Monday at seven: crew meeting',
    pattern: /^(?:every|each) [^,:]+: (.+)$/i,
    answer(turn, title = '') {
      const repeats = repeatsOf(turn.text)
      return repeats && putSeries(turn, turn.text, title, repeats)
    },
  },
  {
    example: 'Schedule a visit at Milton Bakery on Friday at ten',
    pattern:
      /^(?:(?:schedule|book|block|reserve) |(?:add|create|make|plan|i have) an? (?:new )?(?:(?:appointment|event|meeting(?=:))(?::| called| for)? |(?=(?:meeting|(?:site )?visit) (?!notes?\b)))|(?:put|add) (?=.* (?:in|on|to) (?:my|the) calendar))(.+)$/i,
    answer: schedule,
  },
  {
    example: 'Cancel tomorrow’s site visit',
    pattern: /^(?:cancel|skip|call off) (.+)$/i,
    answer(turn, words = '') {
      if (!isAppointment(turn)) return null
      const events = findEvents(turn, words, spanOf(words))
      const [event] = events
      if (!event) return none(turn)
      return isAll(words) && events.length > 1 ? cancelAll(events) : cancel(event)
    },
  },
  {
    example: 'Move my meeting with Dana Whitfield to Thursday',
    pattern: /^(?:move|postpone|reschedule|change) (.+) to (.+)$/i,
    answer(turn, words = '', when = '') {
      if (!(comingOf(when) ?? timeOf(when)) || !isAppointment(turn)) return null
      const [event, ...others] = findEvents(turn, words, spanOf(words))
      if (!event) return none(turn)
      const move = (later: Turn, it: Appointment) => moveTo(later, it, when)
      if (others.length === 0) return move(turn, event)
      return {
        text: `Which one do you mean?\n\n${rowsOf([event, ...others])}`,
        next: {
          choices: [event, ...others].map((it) => ({
            title: it.summary,
            tell: (later) => move(later, it),
          })),
        },
      }
    },
  },
]
export default skills

function putSeries(turn: Turn, words: string, title: string, repeats: Repeats): Answer {
  const { frequency, interval, weekdays, time } = repeats
  if (!['days', 'weeks'].includes(frequency) || interval > 1 || weekdays.length > 1)
    return {
      text: 'On your calendar, something can repeat every day or every week. Choose one of these, or let me remind you instead.',
    }
  const offered = offerEveryTime(words, (later, left) =>
    putSeries(later, left, withoutException(title), repeatsOf(left) ?? repeats),
  )
  if (offered) return offered
  const ahead = weekdays.length === 0 ? 0 : ((weekdays[0] ?? 0) - new Date().getDay() + 7) % 7
  const from = Date.parse(daysFromNow(ahead, time))
  return put(turn, {
    title,
    from,
    to: from + HOUR,
    recurrence: { frequency: frequency === 'days' ? 'daily' : 'weekly', until: dateFromNow(365) },
  })
}

function schedule(turn: Turn, words = ''): Answer | null {
  // "Schedule it" refers to something above, for example a newsletter.
  if (!isAboutCalendar(turn.text) || /^(?:it|this|that|me|us)\b/i.test(words)) return null
  const day = comingOf(withoutException(words))?.from
  if (!day)
    return /^(?:schedule|book|(?:add|create|make)(?= an? (?:new )?(?:appointment|event|meeting)\b)) an? /i.test(
      turn.text,
    )
      ? askFirst(['when should it be'], (later, when) =>
          dayAlone(when)
            ? schedule(later, `${words.replace(unclearIn(words)[0] ?? '', '')}, ${when}`)
            : null,
        )
      : null
  const title = titleIn(words)
  const time = timeIn(turn, words, day)
  return time
    ? put(turn, { title, ...time, lead: leadIn(words) })
    : { text: 'You don’t have a free hour then.', events: [openPanel(turn, 'calendar')] }
}

/** "Schedule the newsletter" is about newsletters, not about the calendar. */
function isAboutCalendar(text: string): boolean {
  const [topic] = topicsIn(text)
  return !topic || ['appointments', 'meetings'].includes(topic.called)
}

/**
 * Logged hours can have the same name as the days of their project, but don't move together with
 * them.
 */
const isAppointment = ({ text, about = 'appointments' }: Turn) =>
  about === 'appointments' && isAboutCalendar(text)

const titleIn = (words: string) =>
  withoutTimes(words.replace(/ and remind me\b.*/i, ''))
    .replace(/ (?:in|on|to) (?:my|the) calendar\b/i, '')
    .replace(/^(?:an?|the|for) /i, '')
    .trim()
    .replace(/^["“](.+)["”]$/, '$1')

function moveTo(turn: Turn, event: Appointment, when: string): Answer {
  const { summary, isAllDay } = event
  const time = movedTo(event, when, isAllDay)
  if (!time)
    return { text: `“${summary}” takes up the whole day. You can change that in your calendar.` }
  const { from, to } = time
  const day = localDate(new Date(from))
  const times = isAllDay
    ? { start: day, end: addDaysToIsoDate(day, Math.round((to - from) / (24 * HOUR))) }
    : { start: new Date(from).toISOString(), end: new Date(to).toISOString() }
  const { events } = turn.world.use(calendar)
  const known = events.get(event.id)
  const { id } = event.occurrence
    ? events.add({ ...known, ...times, recurrence: null, cancelled: [], request_key: null })
    : events.change(known.id, times)
  // The other days of the series stay where they are.
  if (event.occurrence) turn.world.use(calendarWorkspace).cancel(known.id, event.occurrence)
  return {
    text: `“${summary}” is on ${inWords({ from, to }, isAllDay)} now.`,
    events: [openPanel(turn, 'calendar'), changed('calendar', id)],
  }
}

type Appointment = ReturnType<typeof findEvents>[number]

const rowsOf = (events: readonly Appointment[]) =>
  events.map((it) => `- **${it.summary}**: ${inWords(it, it.isAllDay)}`).join('\n')

const cancel = (event: Appointment): Answer =>
  offer(
    { text: `**${event.summary}**, ${inWords(event, event.isAllDay)}, would be cancelled.` },
    'Should I cancel it?',
    ({ world }) => {
      world.use(calendarWorkspace).cancel(event.id, event.occurrence)
      return { text: 'It’s cancelled.', events: [changed('calendar', event.id)] }
    },
  )

const cancelAll = (events: readonly Appointment[]): Answer =>
  offer(
    {
      text: `These would be cancelled:\n\n${rowsOf(events)}`,
      next: { choices: events.map((it) => ({ title: it.summary, tell: () => cancel(it) })) },
    },
    'Should I cancel all of them?',
    ({ world }) => {
      for (const { id, occurrence } of events) world.use(calendarWorkspace).cancel(id, occurrence)
      return {
        text: 'They’re cancelled.',
        events: events.map(({ id }) => changed('calendar', id)),
      }
    },
  )

/** Removes times and general words, for example from "my appointments tomorrow". */
const nameIn = (words: string) =>
  withoutTimes(words).replaceAll(/\b(?:appointments?|meetings?|site)\b/gi, '')
const isAll = (words: string) =>
  spanOf(words) !== null && /^(?:\W|all|my|our|the|of)*$/i.test(nameIn(words))

/** The company's own events that the words can refer to: the next one of each name. */
function findEvents({ world }: Turn, words: string, span: ReturnType<typeof spanOf>) {
  const from = span ? Date.parse(`${span.from}T00:00`) : Date.now()
  const to = span ? Date.parse(`${span.to}T23:59`) : from + 60 * 24 * HOUR
  const coming = world
    .use(calendarWorkspace)
    .between({ from, to })
    .filter(({ can_edit }) => can_edit)
    .toSorted((a, b) => a.from - b.from)
  if (isAll(words)) return coming.filter((event) => event.from >= from)
  const name = nameIn(words)
  const isNext = /\bnext\b/i.test(name)
  const wanted = name.replace(/^\W*(?:the|my|our)\b/i, '').replace(/\bnext\b/i, '')
  const isAny = isNext && !/\w/.test(wanted)
  const found = isAny ? coming : calledSo(coming, wanted, ({ summary }) => summary)
  if (isNext)
    return found
      .filter((event) => !event.isAllDay && event.from >= Math.max(from, Date.now()))
      .slice(0, 1)
  return found.filter(
    ({ summary }, index) => found.findIndex((it) => it.summary === summary) === index,
  )
}

/** Returns null if the sentence doesn't mention a topic, because it may mean something else. */
const none = (turn: Turn): Answer | null =>
  topicsIn(turn.text).length === 0
    ? null
    : {
        text: 'I can’t find that appointment on your calendar.',
        events: [openPanel(turn, 'calendar')],
      }

/** The day with the most free hours. */
function emptiest(free: readonly Stretch[]): string | undefined {
  const hours = new Map<string, number>()
  for (const { from, to } of free) hours.set(dayOf(from), (hours.get(dayOf(from)) ?? 0) + to - from)
  return [...hours].toSorted(([, a], [, b]) => b - a)[0]?.[0]
}
