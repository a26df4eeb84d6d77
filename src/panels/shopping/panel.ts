import { definePanel } from '../../kit/panels/index.ts'

export const supplies = definePanel({
  id: 'supplies',
  load: () => import('./SuppliesPanel.tsx'),
  leaveQuestion: 'Discard unsaved Purchasing changes?',
})
