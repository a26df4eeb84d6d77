interface TypedTimeContext {
  /** The field's time before the user typed the text, such as "14:15", or an empty string. */
  previousTime: string
  is12HourClock: boolean
  /** Whether the field also contains a date. The time is then usually that of an appointment. */
  isWithDate: boolean
  /**
   * If AM and PM are missing, times up to this one are read as PM: with "09" all before 9:00, and
   * with "12:00" all. Empty if there is no such limit.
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
  const { hour: hourText, minute = '00', half } = match.groups ?? {}
  const hour = Number(hourText)
  if (hour > (half ? 12 : 23) || Number(minute) > 59) return null

  if (half) return formatTime(to24Hours(hour, /p/i.test(half)), minute)
  const canBeAmOrPm = context.is12HourClock && hour > 0 && hour <= 12
  if (!canBeAmOrPm) return formatTime(hour, minute)
  if (!context.previousTime) return null
  const isPm =
    parseInt(context.previousTime) >= getFirstPreviousHourForPm(hour, context.isWithDate) ||
    formatTime(to24Hours(hour, false), minute) <= context.pmUntil
  return formatTime(to24Hours(hour, isPm), minute)
}

/** Matches "8:30", "830a" and "08.30 PM". The half of the day is "a" or "p". */
const TIME = /^(?<hour>\d\d?)(?:[:.]?(?<minute>\d\d))?\s*(?:(?<half>[ap])\.?(?:m\.?)?)?$/i

const formatTime = (hour: number, minute: string) => `${String(hour).padStart(2, '0')}:${minute}`

/** Converts an hour from 1 to 12. 12 AM is midnight, and 12 PM is noon. */
const to24Hours = (hour: number, isPm: boolean) => (hour % 12) + (isPm ? 12 : 0)

/**
 * A typed hour without AM or PM is PM if the previous time was at the returned hour or later. For
 * "2:30", this is 5 AM, so it replaces 9:00 AM with 2:30 PM, but 3:00 AM with 2:30 AM.
 */
function getFirstPreviousHourForPm(typedHour: number, isWithDate: boolean): number {
  // If 5:30 is typed next to a date, it's probably an appointment, which is rarely that early. A time
  // without a date may be when a shop opens or a routine runs.
  if (typedHour === 5 && isWithDate) return 8
  return FIRST_PREVIOUS_HOUR_FOR_PM[typedHour % 12] ?? 12
}

/** The index is the typed hour, with 0 for 12. */
const FIRST_PREVIOUS_HOUR_FOR_PM = [5, 5, 5, 5, 5, 12, 12, 12, 17, 17, 17, 17]
