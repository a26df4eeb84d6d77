import { defineTab } from '../panel/defineTab.ts'

export const brandKits = defineTab({
  key: 'Brand kits',
  load: () => import('./BrandKits.tsx'),
  draftKey: 'qv_creative_brand_draft_',
})
