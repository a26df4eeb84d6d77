import { definePanel } from '../../kit/panels/index.ts'

const id = 'commerce'

export const commerce = definePanel({
  id,
  load: () => import('./CommerceDeskPanel.tsx'),
  names: {
    assistant: 'commerce_desk',
    dashboard: 'commerceDesk',
    address: ['openCommerce', 'openCommerceDesk'],
  },
  leaveQuestion: 'Discard unsaved Commerce Desk changes?',
  props: (host) => ({
    onAskQuorvin: host.closeAndPrefill,
  }),
})
