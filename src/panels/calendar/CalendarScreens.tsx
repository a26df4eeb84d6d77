import type { ReactNode } from 'react'
import { UnsavedInputContext } from '../../kit/context/index.ts'
import { ErrorNotices } from '../../kit/ui/index.ts'
import { CalendarEventDetails } from './screens/CalendarEventDetails.tsx'
import { CalendarEventEditor } from './screens/CalendarEventEditor.tsx'
import { NewCalendarForm } from './screens/NewCalendarForm.tsx'
import { CalendarSettingsForm } from './screens/CalendarSettingsForm.tsx'
import { CalendarSourceList } from './screens/CalendarSourceList.tsx'
import type { CalendarState } from './useCalendarState.ts'
import { CalendarOverview } from './views/CalendarOverview.tsx'
import './calendar.css'

interface ScreensProps {
  calendar: CalendarState
  /** The help text of the panel. */
  hint?: ReactNode
  onOpenReminders?: (() => void) | undefined
}

/**
 * Shows the calendar, or the view that currently replaces it, such as an event or the settings.
 * Render it directly in the scroll container (the panel, or the calendar section of a project), so
 * that errors stay visible while scrolling.
 */
export function CalendarScreens({ calendar, hint, onOpenReminders }: ScreensProps) {
  const { screen, selectedEvent, frame, load, action } = calendar
  return (
    <>
      <ErrorNotices loadState={load} actionRunner={action} />
      <div ref={frame} className="qv-calendar">
        <div hidden={screen.name !== 'calendar'}>
          <CalendarOverview calendar={calendar} hint={hint} />
        </div>
        <UnsavedInputContext value={calendar.unsavedInput}>
          {screen.name === 'detail' && selectedEvent && (
            <CalendarEventDetails
              calendar={calendar}
              event={selectedEvent}
              onOpenReminders={onOpenReminders}
            />
          )}
          {screen.name === 'edit' && (
            <CalendarEventEditor
              calendar={calendar}
              editedEvent={screen.event}
              draft={screen.draft}
            />
          )}
          {screen.name === 'sources' && <CalendarSourceList calendar={calendar} />}
          {screen.name === 'new-calendar' && <NewCalendarForm calendar={calendar} />}
          {screen.name === 'settings' && <CalendarSettingsForm calendar={calendar} />}
        </UnsavedInputContext>
      </div>
    </>
  )
}
