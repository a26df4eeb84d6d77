import { defineTab, createStoredDraftAccess } from '../panel/defineTab.ts'

export const brandKits = defineTab({
  key: 'Brand kits',
  load: () => import('./BrandKits.tsx'),
  draft: createStoredDraftAccess('qv_creative_brand_draft_'),
})
