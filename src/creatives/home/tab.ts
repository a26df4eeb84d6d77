import { defineTab } from '../panel/defineTab.ts'

export const home = defineTab({
  key: 'Home',
  load: () => import('./Home.tsx'),
})
