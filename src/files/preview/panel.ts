import { definePanel } from '../../kit/panels/index.ts'

export const filePreview = definePanel({
  id: 'file_preview',
  load: () => import('./FilePreviewPanel.tsx'),
  wide: true,
  defaultTarget: { file: null },
  requiredTargetKey: 'file',
  props: (_host, { file }) => ({ file }),
  getSelectedIds: ({ file }) => ({ file_id: file?.id ?? null }),
})
