import { useState } from 'react'
import { useClock, useVersionedForm } from '../../../kit/data/index.ts'
import { createUuid } from '../../../lib/ids.ts'
import { saveCalendarEvent } from '../calendar.ts'
import type { CalendarEventDraft } from '../calendarRecords.ts'
import { createDraftFromEvent, getEventIdAndRevision } from '../drafts.ts'
import type { CalendarEvent } from '../events.ts'
import { getLastDayOfEvent } from '../eventTimes.ts'
import type { CalendarState } from '../useCalendarState.ts'
import { useNewEventDraft } from './useNewEventDraft.ts'

export interface EventFormOptions {
  calendar: CalendarState
  /** The event to edit, or null for a new one. */
  editedEvent: CalendarEvent | null
  /** The initial values of a new event. */
  draft: CalendarEventDraft
}

/**
 * The form for a new or an existing event. `savedEvent` is the version on which the input is based,
 * or null for a new event. The service rejects the input if someone else has saved a newer version.
 */
export function useEventForm({ calendar, editedEvent, draft }: EventFormOptions) {
  // Identifies this event, so that saving it again after an error doesn't create a second one. The
  // key is part of the form's values, so that it is kept together with the input.
  const [request_key] = useState(createUuid)
  const today = useClock(60_000, (now) => calendar.period.getToday(new Date(now)))
  const newEvent = useNewEventDraft(draft, today)

  const getFormValues = (savedEvent: CalendarEvent | null) => ({
    ...(savedEvent ? createDraftFromEvent(savedEvent, calendar.period.anchor) : newEvent.draft),
    request_key,
  })
  const saveEvent = async (
    values: ReturnType<typeof getFormValues>,
    savedEvent: CalendarEvent | null,
  ) => {
    await saveCalendarEvent({ ...getEventIdAndRevision(savedEvent), ...values })
    const [firstDay, lastDay] = [values.start.slice(0, 10), getLastDayOfEvent(values)]
    await calendar.showMessageAndUpdateCalendar('Event saved in Quorvin.', firstDay, lastDay)
  }
  // Editing a repeating event changes the whole series, so any occurrence will do.
  const latestEvent = editedEvent && calendar.findEventOrOtherOccurrence(editedEvent)
  const { form, base } = useVersionedForm(latestEvent, getFormValues, saveEvent, {
    createsRecord: !editedEvent,
    onSaved: calendar.showCalendar,
    question: 'Discard this unsaved event?',
  })
  if (!form.dirty) newEvent.moveToTodayAfterMidnight()

  return { form, savedEvent: base }
}
