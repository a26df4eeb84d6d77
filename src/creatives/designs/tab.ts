import { defineTab } from '../panel/defineTab.ts'
import { DESIGN_DRAFT } from './openings/drafts.ts'
import { ARTWORK_PROMPT } from './tasks/typedKeys.ts'

export const designs = defineTab({
  key: 'Designs',
  load: () => import('./Designs.tsx'),
  draftKey: DESIGN_DRAFT,
  typedKeys: [ARTWORK_PROMPT],
})
