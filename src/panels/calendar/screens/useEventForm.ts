import { useState } from 'react'
import { useClock, useVersionedForm } from '../../../kit/data/index.ts'
import { createUuid } from '../../../lib/ids.ts'
import { saveCalendarEvent, type CalendarEventDraft } from '../calendar.ts'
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
  const { newEventDraft, updateAfterMidnight } = useNewEventDraft(draft, calendar.period.getToday)

  const getFormValues = (event: CalendarEvent | null) => ({
    ...(event ? createDraftFromEvent(event, calendar.period.anchor) : newEventDraft),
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
  const latestEvent = editedEvent && calendar.findAnyOccurrence(editedEvent)
  const { form, base: savedEvent } = useVersionedForm(latestEvent, getFormValues, saveEvent, {
    createsRecord: !editedEvent,
    onSaved: calendar.showCalendar,
    question: 'Discard this unsaved event?',
  })
  if (!form.dirty) updateAfterMidnight()

  return { form, savedEvent }
}

/**
 * Holds the initial values of a new event. If the event is planned for today, `updateAfterMidnight`
 * moves it to the new day. Call it during the render, so that the form never shows the previous day.
 */
function useNewEventDraft(initialDraft: CalendarEventDraft, getToday: (now: Date) => string) {
  const today = useClock(60_000, (now) => getToday(new Date(now)))
  const [{ newEventDraft, lastUpdate }, setState] = useState({
    newEventDraft: initialDraft,
    /** The date on which the draft was created or last updated. */
    lastUpdate: today,
  })

  function updateAfterMidnight() {
    if (today === lastUpdate) return
    const { start } = newEventDraft
    const wasPlannedForToday = start.startsWith(lastUpdate)
    const changes = wasPlannedForToday
      ? getDraftChangesForNewStart(newEventDraft, today + start.slice(10))
      : {}
    setState({ newEventDraft: { ...newEventDraft, ...changes }, lastUpdate: today })
  }

  return { newEventDraft, updateAfterMidnight }
}
