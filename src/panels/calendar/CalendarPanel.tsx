import type { PanelProps } from '../../kit/panels/index.ts'
import { PanelFrame, ToolHint } from '../../kit/ui/index.ts'
import { CalendarScreens } from './CalendarScreens.tsx'
import { HINT } from './intro.ts'
import { useCalendar } from './useCalendar.ts'

interface CalendarPanelProps extends PanelProps {
  onOpenReminders: () => void
}

/** Everyone's time in one place: the user's own calendars and the connected ones. */
export default function CalendarPanel({ onOpenReminders, ...props }: CalendarPanelProps) {
  const calendar = useCalendar({ projectId: null })
  return (
    <PanelFrame
      {...props}
      icon="calendar"
      title="Calendar"
      note="Your schedule, together in one place"
      closeLabel="Close Calendar"
      refreshLabel="Refresh selected calendars"
      refreshing={calendar.action.isBusy('refresh')}
      onRefresh={() => void calendar.refresh()}
    >
      {calendar.screen.name === 'calendar' && <ToolHint content={HINT} />}
      <CalendarScreens calendar={calendar} onOpenReminders={onOpenReminders} />
    </PanelFrame>
  )
}
