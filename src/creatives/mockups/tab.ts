import { defineTab } from '../panel/defineTab.ts'

export const mockups = defineTab({
  key: 'Prototypes',
  load: () => import('./Mockups.tsx'),
})
