/*
 * Defines the memory panel, whose component is only imported when `load` is called.
 */
import { definePanel } from '../../kit/panels/index.ts'

export const memory = definePanel({
  id: 'memory',
  load: () => import('./MemoryManagerPanel.tsx'),
  names: { assistant: 'memory_manager', address: 'openMemoryManager' },
  wide: true,
  leaveQuestion: 'Discard unsaved Memory Manager changes?',
})
