/*
 * Defines the "Designs" tab, which loads its component on demand and has stored drafts.
 */
import { defineTab, createStoredDraftAccess } from '../panel/defineTab.ts'
import { DESIGN_DRAFT_KEY_PREFIX } from './openings/drafts.ts'

export const designs = defineTab({
  key: 'Designs',
  load: () => import('./Designs.tsx'),
  draft: createStoredDraftAccess(DESIGN_DRAFT_KEY_PREFIX),
})
