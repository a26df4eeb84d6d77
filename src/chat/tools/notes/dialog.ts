/*
 * Registers the project note dialog under its name.
 */
import { defineDialog } from '../../../kit/panels/index.ts'

export const projectNote = defineDialog({
  name: 'project_note',
  // Imported on demand, so the dialog's code isn't part of this module.
  load: () => import('./ProjectNoteDialog.tsx'),
})
