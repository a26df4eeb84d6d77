import { definePanel } from '../../kit/panels/index.ts'

export const usage = definePanel({
  id: 'usage',
  load: () => import('./UsageAnalyticsPanel.tsx'),
  names: { assistant: 'usage_analytics', address: 'openUsageAnalytics' },
})
