import { definePanel } from '../../kit/panels/index.ts'

export const filePreview = definePanel({
  id: 'file_preview',
  load: () => import('./FilePreviewPanel.tsx'),
  wide: true,
  defaultTarget: { file: null },
  needs: 'file',
  props: (_host, { file }) => ({ file }),
  selected: ({ file }) => ({ file_id: file?.id ?? null }),
})
