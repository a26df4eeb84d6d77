import { definePanel, type PanelProps } from '../../kit/panels/index.ts'

interface CalendarPanelProps extends PanelProps {
  /** Where the app has the reminders. */
  onOpenReminders?: (() => void) | undefined
}

export const calendar = definePanel<'calendar', CalendarPanelProps>({
  id: 'calendar',
  load: () => import('./CalendarPanel.tsx'),
  called: { assistant: 'calendar', dashboard: 'calendar' },
  wide: true,
  leaveQuestion: 'Discard unsaved Calendar changes?',
  props: (host) => ({
    onOpenReminders: host.offers('reminders') ? () => host.open('reminders') : undefined,
  }),
})
