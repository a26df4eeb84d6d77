import { defineTab } from '../panel/defineTab.ts'
import { DESIGN_DRAFT } from './openings/drafts.ts'
import { ARTWORK_PROMPT, COMPONENT_NAME } from './typedKeys.ts'

export const designs = defineTab({
  key: 'Designs',
  load: () => import('./Designs.tsx'),
  draftKey: DESIGN_DRAFT,
  typedKeys: [ARTWORK_PROMPT, COMPONENT_NAME],
})
