import { defineTab, draftAt } from '../panel/defineTab.ts'

export const video = defineTab({
  key: 'Video',
  load: () => import('./VideoStudio.tsx'),
  draft: draftAt('qv_creative_video_draft_'),
})
