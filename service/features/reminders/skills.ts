import { deviceTimeZone } from '../../../src/lib/time.ts'
import { toZonedDateTimeLocal } from '../../../src/lib/timeZones.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { askForDetails } from '../../assistant/next.ts'
import { askToIgnoreDateException, parseRepeatSchedule } from '../../assistant/repeats.ts'
import type { Skill } from '../../assistant/skills.ts'
import {
  AT_TIME,
  parseDateRangeIfOnlyTime,
  HOLIDAY,
  parseFutureTime,
  findInvalidTime,
  NUMBER,
  parseDateRange,
  parseTimeOfDay,
  findTimePhrases,
  findUnclearTimes,
  removeTimePhrases,
} from '../../assistant/spans.ts'
import { formatDateAndTime, dateFromNow } from '../../company/dates.ts'
import reminders from './reminders.ts'
import { describeSchedule } from './times.ts'

const skills: Skill[] = [
  {
    example: 'Remind me to send invoices every Friday at 4 p.m.',
    pattern:
      /^(?:remind me|(?:remember|don[’']?t forget)(?= to )|set a reminder(?: for me)?) (.+)$/i,
    answer: createReminder,
  },
  {
    pattern: /^((?:every|each) .+?),? remind me (.+)$/i,
    answer: (turn, when, what) => createReminder(turn, `${when} ${what}`),
  },
]
export default skills

const MINUTE_MS = 60_000

/**
 * Matches "daily" and "weekly" if they describe a repetition, as in "daily at 8", but not in "a
 * weekly report".
 */
const REPETITION =
  /\b(dai|week|month|quarter|year)ly\b(?:(?<=^\w+)|(?=,? (?:at|except|but)\b| \(|$))/i

/**
 * Creates a reminder from a phrase such as "every Friday at four to send the invoices". Asks the
 * user if the time is unclear.
 */
export function createReminder({ world }: Turn, sentence = ''): Answer {
  const words = sentence.replace(
    REPETITION,
    (_all, unit: string) => `every ${/^dai$/i.test(unit) ? 'day' : unit}`,
  )
  const offered = askToIgnoreDateException(words, createReminder)
  if (offered) return offered
  const noHour = findInvalidTime(words) ?? MEAL.exec(words)?.[0]
  if (noHour)
    return askForDetails([`which hour is “${noHour}”`], (nextTurn, hour) => {
      const when = [hour, `at ${hour}`].find((it) => parseTimeOfDay(it) && !removeTimePhrases(it))
      return when ? createReminder(nextTurn, words.replace(noHour, when)) : null
    })
  const { createReminder: create, getNextReminderTime } = world.use(reminders)
  const event = EVENT.exec(words)?.[0]
  const { time: said, message } = event ? { time: '', message: words } : splitTimeAndMessage(words)
  // Find the part of the text that leaves the day unclear, so that the user can be asked about it.
  // For example, "on 1/5" and "on the 31st" don't say which month is meant.
  const unclear =
    event ??
    /^(?:on|at|by|in) .+?(?= (?:to|that|about) )/i.exec(message)?.[0] ??
    findUnclearTimes(message)[0] ??
    findUnclearTimes(said)[0] ??
    VAGUE.exec(message)?.[0].trim() ??
    (parseFutureTime(said) || parseRepeatSchedule(said) ? null : findTimePhrases(said)[0])
  if (unclear) {
    const what = message
      .replace(unclear, '')
      .replace(/^ *(?:to|that|about) /i, '')
      .trim()
    return askForDetails([`which day is “${unclear}”`], (nextTurn, day) =>
      (parseDateRangeIfOnlyTime(day) ?? (parseRepeatSchedule(day) && !removeTimePhrases(day)))
        ? createReminder(
            nextTurn,
            `${day} at ${parseTimeOfDay(day) ?? parseTimeOfDay(said) ?? '9:00'} to ${what || unclear}`,
          )
        : null,
    )
  }
  const repeats = parseRepeatSchedule(said)
  const at = parseFutureTime(said)
  if (at && !repeats && Date.parse(at) < Date.now() - MINUTE_MS)
    return {
      text: `${formatDateAndTime(at)} has already passed. When should I remind you?`,
      next: {
        reply: (nextTurn, when) =>
          parseFutureTime(when) ? createReminder(nextTurn, `${when} to ${message}`) : null,
      },
    }
  const { time, month, ...rhythm } = repeats ?? {}
  const reminder = create({
    message,
    remind_at: repeats
      ? `${parseDateRange(said)?.from ?? dateFromNow(0)}T${time}`
      : toZonedDateTimeLocal(at ?? new Date(), deviceTimeZone()),
    ...(repeats && { schedule: { ...rhythm, ...month } }),
  })
  const next = getNextReminderTime(reminder)
  const when = repeats
    ? `${describeSchedule(reminder.schedule).replace('Every', 'every')}, starting `
    : 'on '
  return {
    steps: ['Setting a reminder…'],
    text:
      next && (repeats || at)
        ? `I’ll remind you ${when}${formatDateAndTime(next)}: “${reminder.message}”.`
        : 'I will. In the local service, reminders arrive within 30 seconds.',
    events: [createResourceChangedEvent('reminders', reminder.id)],
  }
}

/**
 * Matches times that depend on an event, such as "an hour before the visit" and "when I get home".
 * The assistant can't know the time of these events.
 */
const EVENT = new RegExp(
  `^(?:(?:${NUMBER} (?:minute|hour|day|week)s? )?(?:before|after)|when|once|as soon as)\\b.+?(?= to |$)`,
  'i',
)

/** Matches times that depend on a person's daily routine, such as "after lunch". */
const MEAL =
  /\b(?:at|before|after) (?:breakfast|lunch|dinner|work|school)\b(?=$|,| (?:to|on|today|tomorrow|every)\b)/i

/** Matches unclear times at the end of a text, as in "pay the rent on the first". */
const VAGUE = new RegExp(
  `(?:^| )(?:${[
    '(?:on|by|until|before) the (?:first|second|third|last)(?: of \\w+)?',
    '(?:at|by|before|until) the (?:start|beginning|middle|end) of the \\w+',
    `in ${NUMBER} (?:month|year)s?`,
    '(?:this|next|on the|at the|in|in the|every|each) (?:weekend|spring|summer|autumn|fall|winter|year)',
    '(?:every|each) (?:hour|minute)|later|soon',
    `(?:on|at|by|before|after|every) ${HOLIDAY}`,
  ].join('|')})(?=$|,| to )`,
  'i',
)

/**
 * Splits a request for a reminder into its time and its message. In "tomorrow to confirm the
 * meeting on Friday", only "tomorrow" is the time.
 */
function splitTimeAndMessage(words: string): { time: string; message: string } {
  const [, when = '', what = ''] = /^(.+?) (?:to|that|about) (.+)$/i.exec(words) ?? []
  const isTwice =
    (parseDateRange(when) && parseDateRange(what)) ?? (AT_TIME.test(when) && AT_TIME.test(what))
  return isTwice && !removeTimePhrases(when)
    ? { time: when, message: what }
    : { time: words, message: extractReminderMessage(words) }
}

/**
 * Returns what to remind the user of, without the time: "call Dana" for "on Friday to call Dana".
 */
const extractReminderMessage = (words: string) =>
  removeTimePhrases(words)
    .replace(/^[, ]*(?:(?:to|for|about|of|that)\b)?:? */i, '')
    .replace(/^if (.+?) has(?: not|n[’']t) /i, 'See if $1 has ')
