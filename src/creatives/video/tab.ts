import { defineTab, createStoredDraftAccess } from '../panel/defineTab.ts'

export const video = defineTab({
  key: 'Video',
  load: () => import('./VideoStudio.tsx'),
  draft: createStoredDraftAccess('qv_creative_video_draft_'),
})
