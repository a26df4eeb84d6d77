import { defineTab, createDraftStorage } from '../panel/defineTab.ts'

export const brandKits = defineTab({
  key: 'Brand kits',
  load: () => import('./BrandKits.tsx'),
  draft: createDraftStorage('qv_creative_brand_draft_'),
})
