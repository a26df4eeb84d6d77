import { defineTab, draftAt } from '../panel/defineTab.ts'

export const brandKits = defineTab({
  key: 'Brand kits',
  load: () => import('./BrandKits.tsx'),
  draft: draftAt('qv_creative_brand_draft_'),
})
