import { definePanel } from '../../kit/panels/index.ts'

export const reminders = definePanel({
  id: 'reminders',
  load: () => import('./RemindersPanel.tsx'),
  leaveQuestion: 'Discard unsaved Reminder changes?',
})
