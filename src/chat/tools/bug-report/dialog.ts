/*
 * Registers the bug report dialog, whose code is loaded on demand.
 */
import { defineDialog } from '../../../kit/panels/index.ts'

export const bugReport = defineDialog({
  name: 'bug_report',
  load: () => import('./BugReportDialog.tsx'),
})
