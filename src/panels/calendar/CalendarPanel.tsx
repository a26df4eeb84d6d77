/*
 * Frames the calendar as a panel of its own. One state object from `useCalendarState` drives both
 * the frame's refresh and back buttons and the screens inside it, so the two can't disagree about
 * which screen is open.
 */
import type { PanelProps } from '../../kit/panels/index.ts'
import { PanelFrame, ToolHint, useIsPhone } from '../../kit/ui/index.ts'
import { CalendarScreens } from './CalendarScreens.tsx'
import { HINT } from './intro.ts'
import { BACK_LABEL } from './screens/CalendarScreenHeader.tsx'
import { useCalendarState } from './useCalendarState.ts'

interface CalendarPanelProps extends PanelProps {
  onOpenReminders: () => void
}

/** Shows the events of the user's own and connected calendars. */
export default function CalendarPanel({ onOpenReminders, ...props }: CalendarPanelProps) {
  // Null means that the calendar isn't limited to one project.
  const calendar = useCalendarState({ projectId: null })
  const isPhone = useIsPhone()
  // The back button is only added on screens that replace the calendar. It goes through
  // `confirmAndShowCalendar` instead of switching the screen directly, because those screens can
  // hold unsaved input.
  const isCalendar = calendar.screen.name === 'calendar'
  return (
    <PanelFrame
      {...props}
      icon="calendar"
      title="Calendar"
      note="Your schedule, together in one place"
      closeLabel="Close Calendar"
      refreshLabel="Refresh selected calendars"
      refreshing={calendar.action.isBusy('refresh')}
      onRefresh={() => void calendar.refreshConnectedCalendars()}
      {...(!isCalendar && { backLabel: BACK_LABEL, onBack: calendar.confirmAndShowCalendar })}
    >
      <CalendarScreens
        calendar={calendar}
        hint={<ToolHint content={HINT} isIconOnly={!isPhone} />}
        onOpenReminders={onOpenReminders}
      />
    </PanelFrame>
  )
}
