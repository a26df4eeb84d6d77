/*
 * Defines the image tab, whose component is imported only on demand.
 */
import { defineTab } from '../panel/defineTab.ts'
import { imageBriefDraft } from './storedWork.ts'

export const images = defineTab({
  key: 'Media',
  load: () => import('./ImageStudio.tsx'),
  draft: imageBriefDraft,
})
