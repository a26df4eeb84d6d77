import { defineTab } from '../panel/defineTab.ts'

export const designs = defineTab({
  key: 'Designs',
  load: () => import('./Designs.tsx'),
  draftKey: 'qv_creatives_draft_v1_',
})
