/*
 * Defines the list, view and edit panels for projects. Each definition loads its component on
 * demand and turns the panel's target into props, whose callbacks lead from list to view or edit,
 * and from view to edit. The `backTo` value in those targets names the place the user came from.
 */
import { definePanel } from '../../kit/panels/index.ts'

export const projects = definePanel({
  id: 'projects',
  load: () => import('./list/ProjectsPanel.tsx'),
  names: { assistant: 'projects', dashboard: 'projects', address: 'openProjectManager' },
  wide: true,
  defaultTarget: { mode: 'all' },
  selectAppFacts: ({ role }) => ({ role }),
  props: (host, { mode }, { role }) => ({
    mode,
    onView: (projectId: number) => host.openRelated('project_view', { projectId, backTo: 'list' }),
    // Only administrators can create projects.
    ...(role === 'admin' && {
      onCreate: () => host.openRelated('project_edit', { projectId: 'new', backTo: 'list' }),
    }),
  }),
})

export const projectView = definePanel({
  id: 'project_view',
  load: () => import('./view/ProjectViewPanel.tsx'),
  defaultTarget: { projectId: null, backTo: null },
  getSelectedIds: ({ projectId }) => ({ project_id: projectId }),
  props: (host, { projectId }) => ({
    projectId,
    // Close the project's panel when one of its conversations is opened, because the conversation
    // displays the project, too.
    onConversation(threadId: number) {
      // The conversation opens only if `close` reports success; otherwise the project stays in
      // front.
      if (host.close('project_view')) host.openConversation(threadId)
    },
    onEdit: (id: number) => host.openRelated('project_edit', { projectId: id, backTo: 'view' }),
    onOpenCompany: (companyId: number) => host.openRelated('company_view', { companyId }),
  }),
})

export const projectEdit = definePanel({
  id: 'project_edit',
  load: () => import('./edit/ProjectEditPanel.tsx'),
  defaultTarget: { projectId: null, backTo: null },
  // A project that is being created has no id yet, so `'new'` is reported as null.
  getSelectedIds: ({ projectId }) => ({ project_id: projectId === 'new' ? null : projectId }),
  leaveQuestion: 'Discard unsaved Project changes?',
  props: (host, { projectId }) => ({
    projectId,
    onSaved() {
      // Saving an existing project triggers no navigation here.
      if (projectId === 'new') host.goBack('soon')
    },
  }),
})
