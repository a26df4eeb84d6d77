/*
 * Defines the related work dialog, whose code is imported on demand.
 */
import { defineDialog } from '../../../kit/panels/index.ts'

export const relatedWork = defineDialog({
  name: 'related_work',
  load: () => import('./RelatedWorkDialog.tsx'),
})
