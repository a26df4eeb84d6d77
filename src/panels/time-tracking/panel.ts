import { definePanel } from '../../kit/panels/index.ts'

export const timeTracking = definePanel({
  id: 'time_tracking',
  load: () => import('./TimeTrackingPanel.tsx'),
  names: { assistant: 'time_tracking', dashboard: 'timeTracking', address: 'openTimeTracking' },
  selectAppFacts: ({ role }) => ({ role }),
  props: (_host, _on, { role }) => ({ role }),
  leaveQuestion: 'Discard unsaved Time Tracking changes?',
})
