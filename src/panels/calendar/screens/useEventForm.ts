import { useState } from 'react'
import { useClock, useVersionedForm } from '../../../kit/data/index.ts'
import { createUuid } from '../../../lib/ids.ts'
import { saveCalendarEvent, type CalendarEventDraft } from '../calendar.ts'
import {
  createDraftFromEvent,
  getDraftChangesForNewStart,
  getEventIdAndRevision,
  getLastDayOfEvent,
} from '../drafts.ts'
import type { CalendarEvent } from '../events.ts'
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
  const [newEventDefaults, setNewEventDefaults] = useState({ today, draft })

  // Editing a repeating event changes the whole series, so any occurrence will do.
  const latestEvent = editedEvent && calendar.findAnyOccurrence(editedEvent)
  const getFormValues = (event: CalendarEvent | null) => ({
    ...(event ? createDraftFromEvent(event, calendar.period.anchor) : newEventDefaults.draft),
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
  const { form, base: savedEvent } = useVersionedForm(latestEvent, getFormValues, saveEvent, {
    createsRecord: !editedEvent,
    onSaved: calendar.leave,
    question: 'Discard this unsaved event?',
  })

  // Set this during the render, so that the form never shows the previous day after midnight.
  const hasDayChanged = today !== newEventDefaults.today
  if (hasDayChanged && !form.dirty)
    setNewEventDefaults(moveDefaultsToToday(newEventDefaults, today))

  return { form, savedEvent }
}

interface NewEventDefaults {
  /** Today's date when the defaults were set. */
  today: string
  draft: CalendarEventDraft
}

/**
 * Updates a new event that the user hasn't changed yet after midnight has passed. If it was planned
 * for the day that was "today" until then, it moves to the new day.
 */
function moveDefaultsToToday(defaults: NewEventDefaults, today: string): NewEventDefaults {
  const { draft } = defaults
  if (!draft.start.startsWith(defaults.today)) return { today, draft }
  const newStart = today + draft.start.slice(10)
  return { today, draft: { ...draft, ...getDraftChangesForNewStart(draft, newStart) } }
}
