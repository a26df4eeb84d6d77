import { definePanel } from '../kit/panels/index.ts'

export const files = definePanel({
  id: 'files',
  load: () => import('./library/MyFiles.tsx'),
  names: { assistant: 'files', dashboard: 'files', address: 'openMyFiles' },
  wide: true,
  defaultTarget: { origin: 'uploads' },
  props: (host, { origin }) => ({
    origin,
    onCopyToChat: host.closeAndPrefill,
    onOpenReview: (reviewId: number) => host.open('document_review', { reviewId }),
  }),
})
