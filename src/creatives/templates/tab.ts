import { defineTab } from '../panel/defineTab.ts'

export const templates = defineTab({
  key: 'Templates',
  load: () => import('./Templates.tsx'),
})
