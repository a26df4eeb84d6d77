interface TypedTimeContext {
  /** The field's time before the user typed the text, such as "14:15", or an empty string. */
  previousTime: string
  is12HourClock: boolean
  /** Whether the field also contains a date. The time is then usually that of an appointment. */
  isWithDate: boolean
  /**
   * If AM and PM are missing, times up to this one are read as PM, for example up to "08:59". Empty
   * if there is no such limit.
   */
  pmUntil: string
}

/**
 * Converts a time such as "830p" or "8:30 PM" to the value of a native field: "20:30". An empty text
 * stands for the previous time. Returns null if the time is invalid or still incomplete.
 */
export function parseTypedTime(text: string, context: TypedTimeContext): string | null {
  if (text === '') return context.previousTime || null
  const match = TIME.exec(text)
  if (!match) return null
  const { hour: hourText, minute = '00', amPm } = match.groups ?? {}
  const hour = Number(hourText)
  if (hour > (amPm ? 12 : 23) || Number(minute) > 59) return null

  if (amPm) return formatTime(to24Hours(hour, /p/i.test(amPm)), minute)
  const canBeAmOrPm = context.is12HourClock && hour > 0 && hour <= 12
  if (!canBeAmOrPm) return formatTime(hour, minute)
  if (!context.previousTime) return null
  const timeIfAm = formatTime(to24Hours(hour, false), minute)
  // Times such as "08:30" can be compared as text.
  const isPm = timeIfAm <= context.pmUntil || isPmLikelyAfter(context, hour)
  return isPm ? formatTime(to24Hours(hour, true), minute) : timeIfAm
}

/** Matches "8:30", "830a" and "08.30 PM". The group `amPm` is "a" or "p". */
const TIME = /^(?<hour>\d\d?)(?:[:.]?(?<minute>\d\d))?\s*(?:(?<amPm>[ap])\.?(?:m\.?)?)?$/i

const formatTime = (hour: number, minute: string) => `${String(hour).padStart(2, '0')}:${minute}`

/** Converts an hour from 1 to 12. 12 AM is midnight, and 12 PM is noon. */
const to24Hours = (hour: number, isPm: boolean) => (hour % 12) + (isPm ? 12 : 0)

/**
 * Returns whether a typed hour without AM or PM probably means PM, judging by the previous time. For
 * example, "2:30" replaces 9:00 AM with 2:30 PM, but 3:00 AM with 2:30 AM.
 */
function isPmLikelyAfter(
  { previousTime, isWithDate }: Pick<TypedTimeContext, 'previousTime' | 'isWithDate'>,
  typedHour: number,
): boolean {
  const previousHour = parseInt(previousTime)
  // 12 to 4 o'clock is only at night if the previous time was, too.
  if (typedHour === 12 || typedHour < 5) return previousHour >= 5
  // If 5:30 is typed next to a date, it's probably an appointment, which is rarely that early. A time
  // without a date may be when a shop opens or a routine runs.
  if (typedHour === 5 && isWithDate) return previousHour >= 8
  // 5 to 7 o'clock stays in the morning or the afternoon.
  if (typedHour < 8) return previousHour >= 12
  // 8 to 11 o'clock is in the morning, unless the previous time was in the evening.
  return previousHour >= 17
}

/**
 * Returns `pmUntil` for the end of a period on this date. An end in the morning would be before a
 * start in the afternoon. There is no limit if the period starts on another day.
 */
export function getPmLimitOnDate(date: string | null, periodStart: string): string {
  if (!date) return ''
  const [, startTime] = periodStart.split(`${date}T`)
  if (!startTime) return ''
  const startHour = parseInt(startTime)
  // If a period starts at 10:00, 8:59 is too early for its end. From 9:00 on, an end before the start
  // is possible, because the user may be about to change the start, too.
  return startHour >= 2 ? formatTime(startHour - 2, '59') : ''
}

/**
 * Returns `pmUntil` for a closing time. A shop that closed in the afternoon won't close in the
 * morning, but a bar that closed after midnight may.
 */
export function getPmLimitForClosingTime(previousEnd: string, start: string): string {
  if (!start || previousEnd <= start) return ''
  return previousEnd < '13:00' ? start : '12:00'
}
