import { defineTab } from '../panel/defineTab.ts'

export const video = defineTab({
  key: 'Video',
  load: () => import('./VideoStudio.tsx'),
  draftKey: 'qv_creative_video_draft_',
})
