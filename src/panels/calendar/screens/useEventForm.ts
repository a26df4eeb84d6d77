import { useState } from 'react'
import { useClock, useVersionedForm } from '../../../kit/data/index.ts'
import { createUuid } from '../../../lib/ids.ts'
import { saveCalendarEvent } from '../calendar.ts'
import type { CalendarEventDraft } from '../calendarRecords.ts'
import { createDraftFromEvent, getEventIdAndRevision } from '../drafts.ts'
import type { CalendarEvent } from '../events.ts'
import { getDraftChangesForNewStart, getLastDayOfEvent } from '../eventTimes.ts'
import type { CalendarState } from '../useCalendarState.ts'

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
  /** The initial values of a new event, and the date on which they were last updated. */
  const [newEvent, setNewEvent] = useState({ draft, updatedOn: today })

  const getFormValues = (event: CalendarEvent | null) => ({
    ...(event ? createDraftFromEvent(event, calendar.period.anchor) : newEvent.draft),
    request_key,
  })
  const saveEvent = async (
    values: ReturnType<typeof getFormValues>,
    event: CalendarEvent | null,
  ) => {
    await saveCalendarEvent({ ...getEventIdAndRevision(event), ...values })
    const [firstDay, lastDay] = [values.start.slice(0, 10), getLastDayOfEvent(values)]
    await calendar.showSavedChange('Event saved in Quorvin.', firstDay, lastDay)
  }
  // Editing a repeating event changes the whole series, so any occurrence will do.
  const latestEvent = editedEvent && calendar.findEventOrOtherOccurrence(editedEvent)
  const { form, base: savedEvent } = useVersionedForm(latestEvent, getFormValues, saveEvent, {
    createsRecord: !editedEvent,
    onSaved: calendar.showCalendar,
    question: 'Discard this unsaved event?',
  })
  // Update the initial values after midnight, unless the user has edited them. Do this during the
  // render, so that the form never shows the previous day.
  if (newEvent.updatedOn !== today && !form.dirty) {
    const updatedDraft = moveDraftToToday(newEvent.draft, newEvent.updatedOn, today)
    setNewEvent({ draft: updatedDraft, updatedOn: today })
  }

  return { form, savedEvent }
}

/** Moves an event that was planned for the previous day to the new one. Others keep their day. */
function moveDraftToToday(
  draft: CalendarEventDraft,
  previousToday: string,
  today: string,
): CalendarEventDraft {
  const { start } = draft
  if (!start.startsWith(previousToday)) return draft
  return { ...draft, ...getDraftChangesForNewStart(draft, today + start.slice(10)) }
}
