import { definePanel } from '../../kit/panels/index.ts'

export const memory = definePanel({
  id: 'memory',
  load: () => import('./MemoryManagerPanel.tsx'),
  called: { assistant: 'memory_manager', address: 'openMemoryManager' },
  wide: true,
  leaveQuestion: 'Discard unsaved Memory Manager changes?',
})
