import { formatLocalIsoDate } from '../../src/lib/time.ts'
import { addDaysToIsoDate } from '../../src/lib/timeZones.ts'
import { dateFromNow, dateTimeFromNow } from '../company/dates.ts'

/**
 * A range of calendar days, for example from "2026-12-21" to "2026-12-27". Both days are included.
 */
export interface Span {
  from: string
  to: string
}

export const WEEKDAYS = [
  'sunday',
  'monday',
  'tuesday',
  'wednesday',
  'thursday',
  'friday',
  'saturday',
]
const MONTHS =
  'january february march april may june july august september october november december'.split(' ')
const NUMBERS = 'zero one two three four five six seven eight nine ten eleven twelve'.split(' ')

export const parseNumberWord = (word: string) =>
  /^an?$/i.test(word) ? 1 : /^\d/.test(word) ? Number(word) : NUMBERS.indexOf(word.toLowerCase())

const MONTH = `(?:${MONTHS.map((it) => `${it}|${it.slice(0, 3)}`).join('|')})`
const DAY_NUMBER = '(?:[12]\\d|3[01]|[1-9])(?:st|nd|rd|th)?'
/** Matches dates such as "January 5", "5th of January 2027" and "2027-01-05". */
const DATE = `(?:\\d{4}-(?:0[1-9]|1[0-2])-(?:0[1-9]|[12]\\d|3[01])|${MONTH}\\.? ${DAY_NUMBER}(?:,? \\d{4})?|${DAY_NUMBER} (?:of )?${MONTH}(?: \\d{4})?)`

export const DAY = `(?:${WEEKDAYS.join('|')})`
export const NUMBER = `(\\d+|an?|${NUMBERS.join('|')})`
const PAST_DAYS = new RegExp(`\\b(?:last|past) ${NUMBER} (day|week)s?\\b`, 'i')
const COMING_DAYS = new RegExp(`\\b(?:next|within|coming) ${NUMBER} (day|week)s?\\b`, 'i')
const OLDER = new RegExp(`\\b(?:more|older|longer) than ${NUMBER} (day|week)s?\\b`, 'i')
const ON_DAY = new RegExp(`\\b(since |by |until |till |before |next |last )?(${DAY})\\b`, 'i')
const ON_DATE = new RegExp(`\\b(since |by |until |till |before )?(?:the )?(${DATE})\\b`, 'i')
const RANGE = /\b(?:from|between) (.+?) (?:to|until|till|and) (.+)$/i
const TODAY = /\b(?:today|tonight)\b/i
const IN_MONTH = new RegExp(`\\b(?:in|of|for|during|since|the) (${MONTHS.join('|')})\\b`, 'i')

/**
 * Returns the range of days that a text mentions, for example with "this week", "since Monday" or
 * "in March". Null if it mentions none.
 */
export function parseDateRange(text: string): Span | null {
  const now = new Date()
  const today = now.getDay()
  const monday = -((today + 6) % 7)
  const getDateRangeFromDayOffsets = (from: number, to: number) => ({
    from: dateFromNow(from),
    to: dateFromNow(to),
  })

  const [, first, last] = RANGE.exec(text) ?? []
  const [begin, end] = [first, last].map((part) => part && parseDateRange(part))
  if (begin && end)
    // If the end is before the start, it is in the next week: in "from Friday to Monday", Monday
    // comes after Friday.
    return { from: begin.from, to: end.to < begin.from ? addDaysToIsoDate(end.to, 7) : end.to }

  const relativeDays: [RegExp, number, number][] = [
    [TODAY, 0, 0],
    [/\bday after tomorrow\b/i, 2, 2],
    [/\bday before yesterday\b/i, -2, -2],
    [/\btomorrow\b/i, 1, 1],
    [/\bsince yesterday\b/i, -1, 0],
    [/\byesterday\b/i, -1, -1],
    [/\bnext week\b/i, monday + 7, monday + 13],
    [/\bthis week\b/i, monday, monday + 6],
    [/\blast week\b/i, monday - 7, monday - 1],
  ]
  const named = relativeDays.find(([hears]) => hears.test(text))
  if (named) return getDateRangeFromDayOffsets(named[1], named[2])

  const past = PAST_DAYS.exec(text)
  if (past)
    return getDateRangeFromDayOffsets(
      -parseNumberWord(past[1] ?? '') * (past[2] === 'week' ? 7 : 1),
      0,
    )
  const coming = COMING_DAYS.exec(text)
  if (coming)
    return getDateRangeFromDayOffsets(
      0,
      parseNumberWord(coming[1] ?? '') * (coming[2] === 'week' ? 7 : 1),
    )

  const createDateRangeForPreposition = (preposition: string, day: string) => ({
    from: UNTIL.test(preposition) ? dateFromNow(0) : day,
    to: /since/i.test(preposition) ? dateFromNow(0) : day,
  })
  const [, from = '', date] = ON_DATE.exec(text) ?? []
  if (date) {
    const day = parseDateNearestTo(date, now)
    return day ? createDateRangeForPreposition(from, day) : null
  }

  const month = parseNearestMonthIndex(text, now)
  if (month !== null)
    return {
      from: formatLocalIsoDate(new Date(now.getFullYear(), month, 1)),
      to: formatLocalIsoDate(new Date(now.getFullYear(), month + 1, 0)),
    }

  const [, qualifier = '', weekday] = ON_DAY.exec(text) ?? []
  if (!weekday) return null
  const daysUntilWeekday = (WEEKDAYS.indexOf(weekday.toLowerCase()) - today + 7) % 7
  const isPast = /last/i.test(qualifier) || (daysUntilWeekday > 0 && /since/i.test(qualifier))
  const isNext = daysUntilWeekday === 0 && /next/i.test(qualifier)
  return createDateRangeForPreposition(
    qualifier,
    dateFromNow(daysUntilWeekday + (isPast ? -7 : isNext ? 7 : 0)),
  )
}

const UNTIL = /by|til|before/i

/**
 * Parses a date. If it has no year, returns the matching day that is closest to today. Returns null
 * for dates that don't exist, such as February 30.
 */
function parseDateNearestTo(dateText: string, now: Date): string | null {
  const phrase = dateText.replace(/(?<=\d)(?:st|nd|rd|th)/i, '').replace(/ of|,/, '')
  const year = now.getFullYear()
  const years = /\d{4}/.test(phrase) ? [''] : [year, year + 1, year - 1]
  const getDistanceFromNow = (day: Date) => Math.abs(day.getTime() - now.getTime())
  const [day = now] = years
    .map((it) => new Date(`${phrase} ${it} 00:00`))
    .toSorted((one, other) => getDistanceFromNow(one) - getDistanceFromNow(other))
  return day.getDate() === Number(DAY_OF_MONTH.exec(dateText)?.[0]) ? formatLocalIsoDate(day) : null
}
const DAY_OF_MONTH = /(?<!\d)\d{1,2}(?!\d)(?=\D*(?:\d{4})?$)/

/** Like `parseDateRange`, but also understands ages such as "more than 30 days late". */
export function parseDateRangeOrAge(text: string): Span | null {
  const [, count = '', unit] = OLDER.exec(text) ?? []
  if (!unit) return parseDateRange(text)
  const age = parseNumberWord(count) * (unit.toLowerCase() === 'week' ? 7 : 1)
  return { from: '1970-01-01', to: dateFromNow(-age - 1) }
}

/**
 * Returns the index of the mentioned month, counted from January of this year: -1 is last December.
 * The name of a month refers to the closest one.
 */
function parseNearestMonthIndex(text: string, now: Date): number | null {
  const relative = /\b(this|last|next) month\b/i.exec(text)?.[1]?.toLowerCase()
  if (relative) return now.getMonth() + ['last', 'this', 'next'].indexOf(relative) - 1
  const name = IN_MONTH.exec(text)?.[1]?.toLowerCase()
  if (!name) return null
  const month = MONTHS.indexOf(name)
  const monthDistance = month - now.getMonth()
  return month + (monthDistance > 6 ? -12 : monthDistance < -6 ? 12 : 0)
}

const SOON = new RegExp(`\\bin (half an|${NUMBER}) (minute|hour|day|week)s?\\b`, 'i')
const SOON_MS: Record<string, number> = {
  minute: 60_000,
  hour: 3_600_000,
  day: 86_400_000,
  week: 604_800_000,
}
/** Matches times that are recognized even without "at", such as "8am" and "15:00". */
const CLOCK_ALONE = '\\d\\d?(?::\\d\\d(?: ?[ap]\\.?m)?| ?[ap]\\.?m)\\b'
/** Matches a specific time, such as "at four", but not "in the afternoon". */
export const AT_TIME = new RegExp(
  `\\b(?:at |(?=${CLOCK_ALONE}))${NUMBER}(?::(\\d\\d))?(?: ?([ap])\\.?m\\b)?|\\bat noon\\b`,
  'i',
)

/**
 * Parses the time at which something should happen, from phrases such as "tomorrow at ten", "in two
 * hours" or "next Friday".
 */
export function parseFutureTime(text: string): string | null {
  const soon = SOON.exec(text)
  if (soon)
    return new Date(
      Date.now() + (soon[2] ? parseNumberWord(soon[2]) : 0.5) * (SOON_MS[soon[3] ?? ''] ?? 0),
    ).toISOString()
  const span = parseUpcomingDateRange(text)
  const time = parseTimeOfDay(text)
  if (!span && !time) return null
  const day = /\b(?:by|until|till|before)\b/i.test(text) ? span?.to : span?.from
  const moment = `${day ?? dateFromNow(0)}T${time ?? '09:00'}`
  const isOver = !span && Date.parse(moment) < Date.now()
  return isOver
    ? dateTimeFromNow(1, time ?? '09:00')
    : moveToNextWeekIfPast(text, moment).toISOString()
}

/**
 * Moves a time that has already passed today to next week: on a Tuesday at four, "on Tuesday at
 * three" means next Tuesday.
 */
export function moveToNextWeekIfPast(userRequest: string, isoTime: string): Date {
  const [time, now] = [new Date(isoTime), new Date()]
  const isToday =
    formatLocalIsoDate(time) === formatLocalIsoDate(now) &&
    ON_DAY.test(userRequest) &&
    !TODAY.test(userRequest)
  if (isToday && time < now) time.setDate(time.getDate() + 7)
  return time
}

const ONE_DAY = `(?:${DATE}|${DAY}s?|(?:to|week|work)?day|tomorrow|yesterday)`
/**
 * Times for parts of the day, such as "in the morning". Used if the text contains no specific time.
 */
const PARTS_OF_DAY: [RegExp, string][] = [
  [/\bmorning\b/i, '07:00'],
  [/\bafternoon\b/i, '14:00'],
  [/\b(?:evening|tonight)\b/i, '18:00'],
  [new RegExp(`\\b${ONE_DAY} night\\b`, 'i'), '18:00'],
  [new RegExp(`\\b${ONE_DAY} noon\\b`, 'i'), '12:00'],
]

/**
 * Returns the time of day that a text mentions, in the format "16:00". "At four" is in the
 * afternoon, "at nine" in the morning.
 */
export function parseTimeOfDay(text: string): string | null {
  const heard = AT_TIME.exec(text)
  if (!heard) return PARTS_OF_DAY.find(([part]) => part.test(text))?.[1] ?? null
  const [, word, minutes = '00', half] = heard
  const hour = word ? parseNumberWord(word) : 12
  if (hour > 23) return null
  // Without "am" or "pm", hours before seven are in the afternoon, unless they have a leading zero,
  // as in "06:00".
  const isLater = half
    ? half.toLowerCase() === 'p' && hour < 12
    : hour < 7 && !/^0/.test(word ?? '')
  const isMidnight = half?.toLowerCase() === 'a' && hour === 12
  let hours = hour
  if (isLater) hours = hour + 12
  else if (isMidnight) hours = 0
  return `${String(hours).padStart(2, '0')}:${minutes}`
}

const PART = '(?: (?:morning|afternoon|evening|night|noon))?'
const CLOCK = `${NUMBER}(?::\\d\\d)?(?: ?[ap]\\.?m)?`
const TIMES = new RegExp(
  `[ ,]*\\b(?:${[
    `(?:(?:on|every|each|the) )+(?:first|second|third|fourth|last) ${DAY}(?: of (?:the|every|each) month)?${PART}`,
    `(?:(?:on|the|every) )+(?:${DAY_NUMBER}|first)(?: day)? of (?:the|every|each) month`,
    `(?:every|each) (?:(?:other|second|${NUMBER}) )?(?:\\w*day|morning|afternoon|evening|week|month|quarter|year)s?${PART}`,
    `(?:(?:at|on|by|next|this|until|till|before|last|for) )*(?:(?:the )?(?:${DATE}|day (?:after tomorrow|before yesterday))|${DAY}|today|tomorrow|yesterday|tonight|next (?:week|month))(?:[’']s)?${PART}`,
    `in (?:half an|${NUMBER}) (?:minute|hour|day|week)s?`,
    `from ${CLOCK} (?:to|until|till) ${CLOCK}`,
    `at (?:${CLOCK}|noon)`,
    `(?:${CLOCK} ?(?:-|–|to|until|till) ?)?${CLOCK_ALONE}`,
    '(?:in the|this) (?:morning|afternoon|evening)',
    'for the whole day',
  ].join('|')})\\b`,
  'gi',
)

export const findTimePhrases = (text: string): string[] =>
  [...(text.match(TIMES) ?? [])].map((time) => time.replace(/^[ ,]+/, ''))

/** Moves a span by a number of years, for dates without a year: "March 3" can be in any year. */
function moveSpanByYears(yearCount: number, { from, to }: Span): Span {
  const [first = '', last = ''] = [from, to].map((day) => {
    const [year = 0, month = 1, date] = day.split('-').map(Number)
    return formatLocalIsoDate(new Date(year + yearCount, month - 1, date))
  })
  return { from: first, to: last }
}

/**
 * Returns the mentioned days for something that is planned. In June, "March 9" means March 9 of
 * next year.
 */
export function parseUpcomingDateRange(text: string): Span | null {
  const span = parseDateRange(text)
  const isOver = span && span.to < dateFromNow(0) && ON_DATE.test(text) && !/\b\d{4}\b/.test(text)
  return isOver ? moveSpanByYears(1, span) : span
}

/** Returns the mentioned days for something that has happened: "on Friday" means last Friday. */
export const parsePastDateRange = (text: string): Span | null => {
  const span = parseDateRange(text.replace(DAY_ALONE, 'last '))
  return span && span.from > dateFromNow(0) ? moveSpanByYears(-1, span) : span
}
const DAY_ALONE = new RegExp(
  `(?<!\\b(?:since|by|until|till|before|next|last) )\\b(?=${DAY}\\b)`,
  'i',
)

/**
 * Returns whether a text contains a date that `timePhrase` can refer to. For example, "Friday" can
 * be the next or the last one.
 */
export function containsMatchingDate(text: string, timePhrase: string): boolean {
  const span = parseDateRange(timePhrase)
  if (!span) return true
  const last = parsePastDateRange(timePhrase) ?? span
  const days = text.match(/\b\d{4}-\d\d-\d\d/g) ?? []
  return [span, last, moveSpanByYears(1, span), moveSpanByYears(-1, span)].some(({ from, to }) =>
    days.some((day) => day >= from && day <= to),
  )
}

/**
 * Finds times that are ambiguous or invalid. The month is unclear in "on 1/5" and "on the 31st",
 * and February 30 doesn't exist. Also finds exceptions in repeating dates, such as "except Friday",
 * because the assistant doesn't support them.
 */
export const findUnclearTimes = (text: string): string[] => [
  ...(text.match(UNCLEAR) ?? []),
  ...(text.match(DATES) ?? []).filter((date) => !parseDateNearestTo(date, new Date())),
  ...[findInvalidTime(text), findDateException(text)].flatMap((it) => it ?? []),
]
const UNCLEAR =
  /(?:^|\b(?:on|by|until) )\d{1,2}(?:\/\d{1,2}\b|\.(?:1[0-2]|0?[1-9])(?:\.(?:\d{4})?|(?= to |$)))|\b(?:on|by|until|for) the \d{1,2}(?:st|nd|rd|th)\b(?! of\b)/gi
const DATES = new RegExp(`\\b${DATE}\\b`, 'gi')

/** Finds a time that doesn't exist, such as "at 25:00". "At 25 Main Street" is an address. */
export const findInvalidTime = (text: string): string | undefined => NO_HOUR.exec(text)?.[0]
const NO_HOUR =
  /(?<![:.\d])\b(?:at )?(?:(?:2[4-9]|[3-9]\d)(?::\d\d| ?[ap]\.?m)|\d\d?:[6-9]\d)\b|\bat (?:2[4-9]|[3-9]\d)(?= to |,|$)/i

/**
 * Finds the exception in a repeating date, such as "except January 4" in "every Monday except
 * January 4".
 */
export const findDateException = (text: string): string | undefined => EXCEPTION.exec(text)?.[1]
export const removeDateException = (text: string) => text.replace(EXCEPTION, '')
/** Matches the names of holidays. The assistant doesn't know their dates. */
export const HOLIDAY =
  "(?:(?:christmas|easter|new year[’']?s?)(?: (?:day|eve|sunday|monday))?|good friday|halloween|thanksgiving|(?:independence|labor|memorial) day)"
const EXCLUDED = `(?:${TIMES.source}| (?:(?:in|on|at) )?(?:the )?(?:${MONTH}|${DAY}s|(?:sun|mon|tues?|wed|thurs?|fri|sat)s?|weekends?|holidays?|${HOLIDAY})\\b)`
/**
 * Matches the first words of an exception in a repeating date. "Every day but Sunday" contains one,
 * but "call Dana, but on Friday" doesn't.
 */
const EXCEPT =
  "(?:except|excluding|other than|but not|apart from|(?<=\\b(?:every|each|daily)\\b[^:]*)(?:but|besides|not|unless it[’']?s))"
/**
 * Matches an exception in a repeating date, but not the time after it: in "every day except on
 * weekends at 8", "at 8" isn't part of the exception.
 */
const EXCEPTION = new RegExp(
  `[ ,(]*\\b(${EXCEPT}(?: for)?(?: from)?${EXCLUDED}(?:(?:,? (?:and|or|to|until|till)|,)(?! at | ${CLOCK_ALONE})${EXCLUDED})*)\\)?`,
  'i',
)

/**
 * Returns the new time from a request to move something: "to Monday" in "move the Friday call to
 * Monday". "Friday" is ignored, because it belongs to the title.
 */
export const getNewTimePhrase = (sentence: string) =>
  sentence.replace(/^.* (?=(?:to|until|till) )/i, '')

/** Removes the time: "on Friday at ten to call Dana" becomes "to call Dana". */
export const removeTimePhrases = (text: string) =>
  text.replaceAll(TIMES, '').replaceAll(/ {2,}/g, ' ').trim()

/**
 * Returns the days that a text names, or null if it contains anything else: "on Friday" is parsed,
 * but "cancel my meeting tomorrow" isn't.
 */
export const parseDateRangeIfOnlyTime = (text: string) =>
  removeTimePhrases(text) ? null : parseDateRange(text)

/** Like `removeTimePhrases`, but also removes ambiguous and invalid times. */
export const removeAllTimePhrases = (text: string) =>
  removeTimePhrases(findUnclearTimes(text).reduce((left, time) => left.replace(time, ''), text))
