/*
 * Defines the reminders panel and imports its component dynamically, when `load` is called.
 */
import { definePanel } from '../../kit/panels/index.ts'

export const reminders = definePanel({
  id: 'reminders',
  load: () => import('./RemindersPanel.tsx'),
  names: { assistant: 'reminders', dashboard: 'reminders', address: 'openReminders' },
  leaveQuestion: 'Discard unsaved Reminder changes?',
})
