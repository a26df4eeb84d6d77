import { defineDialog } from '../../../kit/panels/index.ts'

export const shareThread = defineDialog({
  name: 'share_thread',
  load: () => import('./ShareThreadDialog.tsx'),
})

export const shareResponse = defineDialog({
  name: 'share_response',
  load: () => import('./ShareResponseDialog.tsx'),
})
