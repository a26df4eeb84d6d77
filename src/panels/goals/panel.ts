/*
 * Registers the goals panel. Its component is loaded on demand, and `focusGoalId` reaches it as
 * `goalId`.
 */
import { definePanel } from '../../kit/panels/index.ts'

export const goals = definePanel({
  id: 'goals',
  load: () => import('./GoalsPanel.tsx'),
  names: { assistant: 'goals', dashboard: 'goals' },
  defaultTarget: { focusGoalId: null },
  props: (host, { focusGoalId }) => ({ host, goalId: focusGoalId }),
  leaveQuestion: 'Discard unsaved Goal changes?',
})
