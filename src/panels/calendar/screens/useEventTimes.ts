import { useRef, useState } from 'react'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { CalendarEventDraft } from '../calendarRecords.ts'
import {
  getAllDayEventTimes,
  getDraftChangesForNewStart,
  replaceTimeWithMidnight,
  restoreTimesAfterAllDay,
  type TimesAndRecurrence,
} from '../eventTimes.ts'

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

  function changeStart(newStart: string) {
    // Each keystroke in the date field reports a new start, so always begin with the original one.
    const valuesBeforeTyping = getValuesBeforeTyping(
      { start, end, recurrence },
      lastStartChange.current,
    )
    const newValues = {
      ...valuesBeforeTyping,
      ...getDraftChangesForNewStart(valuesBeforeTyping, toMidnightIfAllDay(newStart)),
    }
    lastStartChange.current = { valuesBeforeTyping, newValues }
    change(newValues)
  }

  function changeAllDay(isAllDay: boolean) {
    if (isAllDay) {
      setTimesBeforeAllDay({ start, end })
      change(getAllDayEventTimes(values))
    } else {
      setTimesBeforeAllDay(undefined)
      change(restoreTimesAfterAllDay(values, timesBeforeAllDay))
    }
  }

  // The date fields of an all-day event still contain a time, which has to be midnight.
  const toMidnightIfAllDay = (dateTime: string) =>
    all_day ? replaceTimeWithMidnight(dateTime) : dateTime

  return {
    changeStart,
    changeEnd: (newEnd: string) => change({ end: toMidnightIfAllDay(newEnd) }),
    changeAllDay,
  }
}

interface StartChange {
  valuesBeforeTyping: TimesAndRecurrence
  newValues: TimesAndRecurrence
}

/**
 * Returns the values from before the user started to type a new start. The date field reports every
 * keystroke, so the date can temporarily be empty or in the year 0020. Without the original start,
 * the length of the event would be unknown.
 */
function getValuesBeforeTyping(
  currentValues: TimesAndRecurrence,
  lastChange: StartChange | null,
): TimesAndRecurrence {
  // If the end or the recurrence has changed since, this is the first keystroke of a new change.
  const isStillTyping = lastChange && sameJsonContent(lastChange.newValues, currentValues)
  return isStillTyping ? lastChange.valuesBeforeTyping : currentValues
}
