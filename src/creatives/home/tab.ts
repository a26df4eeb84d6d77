/*
 * Defines the Home tab, whose component is imported only when load is called.
 */
import { defineTab } from '../panel/defineTab.ts'

export const home = defineTab({
  key: 'Home',
  shape: 'cards',
  load: () => import('./Home.tsx'),
})
