import { definePanel } from '../../kit/panels/index.ts'

export const plans = definePanel({
  id: 'plans',
  load: () => import('./PlansPanel.tsx'),
  names: { assistant: 'plans', address: 'openPlans' },
  defaultTarget: { focusPlanId: null },
  selectAppFacts: ({ threadId }) => ({ threadId }),
  props: (host, { focusPlanId }, { threadId }) => ({ host, planId: focusPlanId, threadId }),
  leaveQuestion: 'Discard unsaved Plan changes?',
})
