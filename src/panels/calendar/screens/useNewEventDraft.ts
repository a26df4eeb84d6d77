import { useState } from 'react'
import type { CalendarEventDraft } from '../calendarRecords.ts'
import { getDraftChangesForNewStart } from '../eventTimes.ts'

/**
 * Holds the initial values of a new event. If the form stays open past midnight, an event that was
 * planned for today moves to the new day.
 */
export function useNewEventDraft(initialDraft: CalendarEventDraft, today: string) {
  const [{ draft, updatedOn }, setState] = useState({ draft: initialDraft, updatedOn: today })
  return {
    draft,
    /** Call this during the render, so that the form never shows the previous day. */
    moveToTodayAfterMidnight() {
      if (updatedOn === today) return
      setState({ draft: moveDraftToToday(draft, updatedOn, today), updatedOn: today })
    },
  }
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
