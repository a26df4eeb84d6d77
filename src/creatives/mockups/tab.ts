import { defineTab } from '../panel/defineTab.ts'
import { CHANGES } from './typedKeys.ts'

export const mockups = defineTab({
  key: 'Prototypes',
  load: () => import('./Mockups.tsx'),
  typedKeys: [CHANGES],
})
