import { definePanel } from '../../kit/panels/index.ts'

const id = 'campaigns'

export const campaigns = definePanel({
  id,
  load: () => import('./CampaignsPanel.tsx'),
  names: { assistant: id, dashboard: id, address: 'openCampaigns' },
  leaveQuestion: 'Discard unsaved Campaign changes?',
  props: (host) => ({
    onAskQuorvin: host.closeAndPrefill,
  }),
})
