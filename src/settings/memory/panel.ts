import { definePanel } from '../../kit/panels/index.ts'

export const memory = definePanel({
  id: 'memory',
  load: () => import('./MemoryManagerPanel.tsx'),
  leaveQuestion: 'Discard unsaved Memory Manager changes?',
})
