import { definePanel } from '../../kit/panels/index.ts'

export const projects = definePanel({
  id: 'projects',
  load: () => import('./list/ProjectsPanel.tsx'),
  opensOn: { mode: 'all' },
  reads: ({ role }) => ({ role }),
  props: (host, { mode }, { role }) => ({
    mode,
    onView: (projectId: number) => host.step('project_view', { projectId, backTo: 'list' }),
    // What everybody works on is planned by administrators.
    ...(role === 'admin' &&
      host.offers('project_edit') && {
        onCreate: () => host.step('project_edit', { projectId: 'new', backTo: 'list' }),
      }),
  }),
})

export const projectView = definePanel({
  id: 'project_view',
  load: () => import('./view/ProjectViewPanel.tsx'),
  opensOn: { projectId: null, backTo: null },
  selected: ({ projectId }) => ({ project_id: projectId }),
  props: (host, { projectId }) => ({
    projectId,
    onConversation: host.openConversation,
    ...(host.offers('project_edit') && {
      onEdit: (id: number) => host.step('project_edit', { projectId: id, backTo: 'view' }),
    }),
    ...(host.offers('company_view') && {
      onCompany: (companyId: number) => host.step('company_view', { companyId }),
    }),
  }),
})
