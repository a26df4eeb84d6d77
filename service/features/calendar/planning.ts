import { deviceTimeZone, localDate } from '../../../src/lib/time.ts'
import { toZonedDateTimeLocal } from '../../../src/lib/zones.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import { correctionIn, offer } from '../../assistant/next.ts'
import { AT_TIME, comingOf, spanOf, stillToCome, timeOf, type Span } from '../../assistant/spans.ts'
import { capitalized } from '../../assistant/words.ts'
import { Refusal } from '../../world/refusal.ts'
import reminders from '../reminders/reminders.ts'
import calendarWorkspace from './calendarWorkspace.ts'
import type { StoredEvent } from './calendar.ts'
import { freeTimes, type Stretch } from './freeTimes.ts'

// How the assistant adds events to the user's calendar.

const HOUR = 3_600_000

export interface Planned extends Stretch {
  title: string
  isAllDay?: boolean
  /** How many minutes before the event a reminder is sent. */
  lead?: number
  /** The goal or plan that the event is for. */
  link?: Pick<StoredEvent, 'link_kind' | 'link_id'>
  recurrence?: { frequency: 'daily' | 'weekly'; until: string }
}

/**
 * Adds an event to the user's calendar, with the rules of the event editor. Asks the user if it
 * overlaps with another one.
 */
export function put(turn: Turn, planned: Planned): Answer {
  try {
    return write(turn, planned, false)
  } catch (error) {
    if (!(error instanceof Refusal) || !error.message.startsWith('This overlaps')) throw error
    const [overlap = ''] = error.message.split('. ')
    const answer = offer({ text: `${overlap}.` }, 'Should I put it there anyway?', (later) =>
      write(later, planned, true),
    )
    const reply = (later: Turn, words: string) => {
      const time = correctionIn(words) && movedTo(planned, words, planned.isAllDay)
      return time ? put(later, { ...planned, ...time }) : null
    }
    return { ...answer, next: { ...answer.next, reply } }
  }
}

/** If only a day is given, the event keeps its time. If only a time is given, it keeps its day. */
export function movedTo({ from, to }: Stretch, when: string, isAllDay = false): Stretch | null {
  const day = comingOf(when)?.from
  const clock = isAllDay ? null : timeOf(when)
  if (!day && !clock) return null
  const [date, time] = toZonedDateTimeLocal(new Date(from), deviceTimeZone()).split('T')
  const asked = `${day ?? date}T${clock ?? time}`
  const start = (isAllDay ? new Date(asked) : stillToCome(when, asked)).getTime()
  return { from: start, to: start + to - from }
}

/** Adds an event. Overlaps are allowed by default, because the user has agreed to the time. */
export function write(turn: Turn, planned: Planned, allow_conflicts = true): Answer {
  const { title, from, to, isAllDay, recurrence, link, lead } = planned
  const { save, zone, home } = turn.world.use(calendarWorkspace)
  const at = (time: number) => toZonedDateTimeLocal(new Date(time), zone())
  const draft = {
    calendar_id: home(),
    title: capitalized(title),
    start: at(from),
    end: at(to),
    all_day: Boolean(isAllDay),
    timezone: zone(),
    allow_conflicts,
    ...(recurrence && { recurrence }),
    ...link,
  }
  const { event } = save(draft, undefined)
  if (lead)
    turn.world.use(reminders).table.add({
      message: event.summary,
      event_id: event.id,
      advance_minutes: lead,
    })
  const reminded = lead ? ` I’ll remind you ${lead} minutes before.` : ''
  return {
    steps: ['Adding it to your calendar…'],
    text: `“${event.summary}” is on your calendar: ${inWords(planned, isAllDay)}.${reminded}`,
    events: [openPanel(turn, 'calendar'), changed('calendar', event.id)],
  }
}

/**
 * Proposes free hours for some work. "Yes" adds them to the calendar, and another day changes them.
 */
export function proposeTimes(
  turn: Turn,
  titles: readonly string[],
  days: Span,
  link?: Planned['link'],
): Answer {
  const hours = freeTimes(turn.world, days).flatMap(hoursOf)
  const planned = hours
    .slice(0, titles.length)
    .map((hour, index): Planned => ({ title: titles[index] ?? '', ...hour, ...(link && { link }) }))
  if (planned.length === 0) return { text: 'You don’t have a free hour in that time.' }
  const lines = planned.map((it) => `- ${inWords(it)}: ${it.title}`)
  const answer = offer(
    { steps: ['Looking at your calendars…'], text: lines.join('\n') },
    'Should I put this on your calendar, or is another day better?',
    (later) => putAll(later, planned),
  )
  const reply = (later: Turn, words: string) => {
    const other = spanOf(words)
    return other && proposeTimes(later, titles, other, link)
  }
  return { ...answer, next: { ...answer.next, reply } }
}

function putAll(turn: Turn, planned: readonly Planned[]): Answer {
  const answers = planned.map((it) => write(turn, it))
  return {
    text:
      answers.length === 1
        ? 'It’s on your calendar.'
        : `All ${answers.length} are on your calendar.`,
    events: answers.flatMap(({ events = [] }) => events.slice(-1)),
  }
}

/**
 * Reads "from 9 to 10", "Friday afternoon" or "at ten". Defaults to the first free hour of that
 * day.
 */
export function timeIn(
  { world }: Turn,
  words: string,
  day: string,
): (Stretch & { isAllDay?: boolean }) | null {
  const midnight = Date.parse(`${day}T00:00`)
  if (/\b(?:whole|all) day\b/i.test(words))
    return { from: midnight, to: midnight + 24 * HOUR, isAllDay: true }
  const hours = (from: string, to?: string) => {
    const start = stillToCome(words, `${day}T${from}`)
    const end = to ? Date.parse(`${localDate(start)}T${to}`) : start.getTime() + HOUR
    return { from: start.getTime(), to: end }
  }
  const [, first = '', last = ''] =
    /\b(?:from |(?=\d))([^\s–-]+(?: ?[ap]m)?) ?(?:-|–|to|until|till) ?(\S+(?: ?[ap]m)?)/i.exec(
      words,
    ) ?? []
  const [begin, end] = [first, last].map((time) => timeOf(`at ${time}`))
  if (begin && end) return hours(begin, end)
  if (!AT_TIME.test(words)) {
    if (/\bafternoon\b/i.test(words)) return hours('13:00', '17:00')
    if (/\bmorning\b/i.test(words)) return hours('08:00', '12:00')
  }
  const time = timeOf(words)
  if (time) return hours(time)
  const [free] = freeTimes(world, { from: day, to: day }).flatMap(hoursOf)
  return free ?? null
}

/** The minutes in "and remind me 30 minutes before", or 0. */
export function leadIn(words: string): number {
  if (!/\band remind me\b/i.test(words)) return 0
  const [, count, unit = ''] = /(\d+) (minute|hour|day)s? before/i.exec(words) ?? []
  const minutes = { minute: 1, hour: 60, day: 1440 }[unit.toLowerCase()] ?? 60
  return Number(count ?? 1) * minutes
}

/** Splits a time span into whole hours. */
export const hoursOf = ({ from, to }: Stretch): Stretch[] =>
  Array.from({ length: Math.floor((to - from) / HOUR) }, (_, index) => ({
    from: from + index * HOUR,
    to: from + (index + 1) * HOUR,
  }))

export const dayOf = (time: number) =>
  new Date(time).toLocaleDateString('en-US', { weekday: 'long', month: 'short', day: 'numeric' })
const clockOf = (time: number) =>
  new Date(time).toLocaleTimeString('en-US', { hour: 'numeric', minute: '2-digit' })

export const inWords = ({ from, to }: Stretch, isAllDay = false) =>
  isAllDay
    ? [...new Set([dayOf(from), dayOf(to - 1)])].join(' to ')
    : `${dayOf(from)}, ${clockOf(from)} to ${clockOf(to)}`
