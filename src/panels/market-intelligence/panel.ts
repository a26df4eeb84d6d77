import { definePanel } from '../../kit/panels/index.ts'

export const marketIntelligence = definePanel({
  id: 'market_intelligence',
  load: () => import('./MarketIntelligencePanel.tsx'),
  names: {
    assistant: 'market_intelligence',
    dashboard: 'marketIntel',
    address: 'openMarketIntel',
  },
  wide: true,
  defaultTarget: { initialLaunch: null },
  leaveQuestion: 'Discard unsaved visit details?',
  props: (host, { initialLaunch }) => ({
    initialLaunch,
    onAsk: host.prefillBeside,
    onOpenThread: host.openConversation,
  }),
})
