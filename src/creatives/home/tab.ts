import { defineTab } from '../panel/defineTab.ts'
import { DESIGN_BRIEF } from './typedKeys.ts'

export const home = defineTab({
  key: 'Home',
  load: () => import('./Home.tsx'),
  typedKeys: [DESIGN_BRIEF],
})
