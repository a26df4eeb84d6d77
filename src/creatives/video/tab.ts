import { defineTab, createDraftStorage } from '../panel/defineTab.ts'

export const video = defineTab({
  key: 'Video',
  load: () => import('./VideoStudio.tsx'),
  draft: createDraftStorage('qv_creative_video_draft_'),
})
