interface TypedTimeContext {
  /** The field's time before the user typed the text, such as "14:15", or an empty string. */
  previousTime: string
  is12HourClock: boolean
  /** Whether the field also contains a date. The time is then usually that of an appointment. */
  isWithDate: boolean
  /**
   * Returns whether the time can be an AM time such as "08:30". Otherwise, it is read as PM if AM and
   * PM are missing.
   */
  canBeAm: (timeIfAm: string) => boolean
}

/**
 * Converts a time such as "830p" or "8:30 PM" to the value of a native field: "20:30". An empty text
 * stands for the previous time. Returns null if the time is invalid or still incomplete.
 */
export function parseTypedTime(text: string, context: TypedTimeContext): string | null {
  if (text === '') return context.previousTime || null
  const typedTime = splitTypedTime(text)
  if (!typedTime) return null
  const { hour, minute, amPm } = typedTime
  if (amPm) return formatTime(to24Hours(hour, amPm === 'PM'), minute)
  const canBeAmOrPm = context.is12HourClock && hour > 0 && hour <= 12
  if (!canBeAmOrPm) return formatTime(hour, minute)
  if (!context.previousTime) return null
  const timeIfAm = formatTime(to24Hours(hour, false), minute)
  const isPm = !context.canBeAm(timeIfAm) || isPmLikelyAfter(context, hour)
  return isPm ? formatTime(to24Hours(hour, true), minute) : timeIfAm
}

/** Splits "8:30", "830a" or "08.30 PM" into its parts. Returns null if it isn't a valid time. */
export function splitTypedTime(text: string) {
  const match = TIME.exec(text)
  if (!match) return null
  const { hour: hourText, minute = '00', amPmLetter } = match.groups ?? {}
  const hour = Number(hourText)
  if (hour > (amPmLetter ? 12 : 23) || Number(minute) > 59) return null
  const amPm = amPmLetter && (/p/i.test(amPmLetter) ? 'PM' : 'AM')
  return { hour, minute, amPm }
}

const TIME = /^(?<hour>\d\d?)(?:[:.]?(?<minute>\d\d))?\s*(?:(?<amPmLetter>[ap])\.?(?:m\.?)?)?$/i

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
