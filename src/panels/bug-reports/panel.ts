/*
 * Registers the bug reports panel and connects it to its host. The component is imported only when
 * `load` is called.
 */
import { definePanel } from '../../kit/panels/index.ts'

export const bugReports = definePanel({
  id: 'bug_reports',
  load: () => import('./BugReportsPanel.tsx'),
  names: { assistant: 'bug_reports', address: 'openBugReports' },
  leaveQuestion: 'Discard unsaved Bug Report changes?',
  selectAppFacts: ({ canInspect }) => ({ canInspect }),
  props: (host, _on, { canInspect }) => ({
    canInspect,
    // Closes this panel when a review is opened in the inspector.
    onInspect: () => host.close('bug_reports'),
  }),
})
