import { definePanel } from '../kit/panels/index.ts'

export const files = definePanel({
  id: 'files',
  load: () => import('./library/MyFiles.tsx'),
  called: { assistant: 'files', dashboard: 'files', address: 'openMyFiles' },
  wide: true,
  props: (host) => ({
    onCopyToChat: host.ask,
    ...(host.offers('document_review') && {
      onOpenReview: (reviewId: number) => host.open('document_review', { reviewId }),
    }),
  }),
})
