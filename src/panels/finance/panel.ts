/*
 * Defines the finance panel. Its component is imported on demand, and its callbacks are mapped to
 * actions of the host.
 */
import { definePanel } from '../../kit/panels/index.ts'

export const finance = definePanel({
  id: 'finance',
  load: () => import('./FinanceDeskPanel.tsx'),
  names: { assistant: 'finance_desk', dashboard: 'financeDesk' },
  props: (host) => ({
    onAskQuorvin: (text: string) => host.sendMessage(text),
    onOpenIntegrations: () => host.open('integrations', { initialCategory: 'finance' }),
  }),
})
