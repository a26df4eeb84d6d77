import { definePanel } from '../../kit/panels/index.ts'

export const dailyTasks = definePanel({
  id: 'daily_tasks',
  load: () => import('./DailyTasksPanel.tsx'),
  names: { assistant: 'daily_tasks', dashboard: 'dailyTasks', address: 'openDailyTasks' },
})
