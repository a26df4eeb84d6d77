import { definePanel } from '../../kit/panels/index.ts'

export const calendar = definePanel({
  id: 'calendar',
  load: () => import('./CalendarPanel.tsx'),
  names: { assistant: 'calendar', dashboard: 'calendar' },
  wide: true,
  leaveQuestion: 'Discard unsaved Calendar changes?',
  props: (host) => ({ onOpenReminders: () => host.open('reminders') }),
})
