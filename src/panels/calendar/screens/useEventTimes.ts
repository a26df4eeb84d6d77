import { useState } from 'react'
import type { CalendarEventDraft } from '../calendar.ts'
import {
  createEventStartUpdater,
  getAllDayEventTimes,
  replaceTimeWithMidnight,
  restoreTimesAfterAllDay,
} from '../drafts.ts'

/**
 * Handlers for the fields "Start", "End" and "All day" of an event, which depend on each other.
 * `change` updates the form.
 */
export function useEventTimes(
  values: CalendarEventDraft,
  change: (changes: Partial<CalendarEventDraft>) => void,
) {
  const { start, end, all_day } = values
  // Kept for all renders, because it remembers the times before the user began to type a new start.
  const [updateStart] = useState(createEventStartUpdater)
  const [timesBeforeAllDay, setTimesBeforeAllDay] = useState<{ start: string; end: string }>()
  // The date fields of an all-day event still contain a time, which has to be midnight.
  const toMidnightIfAllDay = (dateTime: string) =>
    all_day ? replaceTimeWithMidnight(dateTime) : dateTime
  return {
    changeStart: (newStart: string) => change(updateStart(values, toMidnightIfAllDay(newStart))),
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
