import { definePanel } from '../../kit/panels/index.ts'

export const workflows = definePanel({
  id: 'workflows',
  load: () => import('./WorkflowsPanel.tsx'),
  names: { assistant: 'workflows', dashboard: 'workflows', address: 'openWorkflows' },
  defaultTarget: { initialSettingsFocus: null },
  wide: true,
  leaveQuestion: 'Discard unsaved Workflow changes?',
  props: (host, { initialSettingsFocus }) => ({ host, focus: initialSettingsFocus }),
})

export const workflowLogs = definePanel({
  id: 'workflow_logs',
  load: () => import('./logs/WorkflowLogsPanel.tsx'),
  defaultTarget: { workflowId: null, workflowName: null, backTo: 'list' },
  getSelectedIds: ({ workflowId }) => ({ workflow_id: workflowId }),
  props: (_host, { workflowId, workflowName }) => ({ workflowId, workflowName }),
})
