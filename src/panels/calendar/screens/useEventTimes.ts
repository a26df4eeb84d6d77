import { useRef, useState } from 'react'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { CalendarEventDraft } from '../calendar.ts'
import {
  getAllDayEventTimes,
  getDraftChangesForNewStart,
  replaceTimeWithMidnight,
  restoreTimesAfterAllDay,
  type TimesAndRecurrence,
} from '../eventTimes.ts'

interface StartChange {
  valuesBeforeTyping: TimesAndRecurrence
  result: TimesAndRecurrence
}

/**
 * Handlers for the fields "Start", "End" and "All day" of an event, which depend on each other.
 * `change` updates the form.
 */
export function useEventTimes(
  values: CalendarEventDraft,
  change: (changes: Partial<CalendarEventDraft>) => void,
) {
  const { start, end, recurrence, all_day } = values
  const lastStartChange = useRef<StartChange>(null)
  const [timesBeforeAllDay, setTimesBeforeAllDay] = useState<{ start: string; end: string }>()
  // The date fields of an all-day event still contain a time, which has to be midnight.
  const toMidnightIfAllDay = (dateTime: string) =>
    all_day ? replaceTimeWithMidnight(dateTime) : dateTime
  return {
    changeStart(newStart: string) {
      // The date field reports every keystroke, so the date can temporarily be empty or in the year
      // 0020. Calculate each change from the values before the first keystroke.
      const currentValues = { start, end, recurrence }
      const lastChange = lastStartChange.current
      // If these values are still the last result, the user hasn't edited the end or the recurrence
      // since then.
      const isStillTyping = lastChange && sameJsonContent(lastChange.result, currentValues)
      const valuesBeforeTyping = isStillTyping ? lastChange.valuesBeforeTyping : currentValues
      const result = {
        ...valuesBeforeTyping,
        ...getDraftChangesForNewStart(valuesBeforeTyping, toMidnightIfAllDay(newStart)),
      }
      lastStartChange.current = { valuesBeforeTyping, result }
      change(result)
    },
    changeEnd: (newEnd: string) => change({ end: toMidnightIfAllDay(newEnd) }),
    changeAllDay(isAllDay: boolean) {
      if (isAllDay) {
        setTimesBeforeAllDay({ start, end })
        change(getAllDayEventTimes(values))
      } else {
        setTimesBeforeAllDay(undefined)
        change(restoreTimesAfterAllDay(values, timesBeforeAllDay))
      }
    },
  }
}
