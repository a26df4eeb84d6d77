import { definePanel } from '../../kit/panels/index.ts'

export const supplies = definePanel({
  id: 'supplies',
  load: () => import('./SuppliesPanel.tsx'),
  names: { assistant: 'purchasing', dashboard: 'supplies', address: 'openSupplies' },
  leaveQuestion: 'Discard unsaved Purchasing changes?',
})
