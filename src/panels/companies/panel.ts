import { definePanel } from '../../kit/panels/index.ts'

export const companyEdit = definePanel({
  id: 'company_edit',
  load: () => import('./editor/CompanyEditPanel.tsx'),
  names: { dashboard: 'companyEdit' },
  wide: true,
  defaultTarget: {
    companyId: 'my',
    initialTab: 'profile',
    initialDocumentId: null,
    initialTemplateAction: null,
    backTo: null,
  },
  props: (host, target) => ({
    companyId: target.companyId ?? 'my',
    isOwn: target.companyId === 'new' && target.backTo === 'my',
    tab: target.initialTab,
    tabTarget: {
      documentId: target.initialDocumentId,
      templateAction: target.initialTemplateAction,
    },
    onTab: (initialTab, { documentId, templateAction }) =>
      host.changeTarget({
        initialTab,
        initialDocumentId: documentId,
        initialTemplateAction: templateAction,
      }),
    onSaved() {
      if (target.companyId === 'new') host.goBack('soon')
    },
  }),
  getSelectedIds: ({ companyId }) => ({ company_id: companyId }),
  leaveQuestion: 'Discard unsaved Company changes?',
})

export const companies = definePanel({
  id: 'companies',
  load: () => import('./manager/CompanyManagerPanel.tsx'),
  names: { assistant: 'companies', dashboard: 'clientCompanies', address: 'openCompanyManager' },
  wide: true,
  props: (host) => ({
    onView: (companyId) => host.openRelated('company_view', { companyId, backTo: 'list' }),
    onCreate: () => host.openRelated('company_edit', { companyId: 'new', backTo: 'list' }),
  }),
})

export const companyView = definePanel({
  id: 'company_view',
  load: () => import('./view/CompanyViewPanel.tsx'),
  names: { dashboard: 'companyView' },
  wide: true,
  defaultTarget: { companyId: 'my', backTo: null },
  selectAppFacts: ({ role }) => ({ role }),
  props: (host, target, { role }) => ({
    companyId: target.companyId ?? 'my',
    isAdmin: role === 'admin',
    onEdit: (companyId) => host.openRelated('company_edit', { companyId, backTo: 'view' }),
    onOpenDocuments: (companyId, document) =>
      host.openRelated('company_edit', {
        companyId,
        initialTab: 'documents',
        initialDocumentId: document?.id ?? null,
        backTo: 'view',
      }),
    onCreate: () => host.openRelated('company_edit', { companyId: 'new', backTo: 'my' }),
  }),
  getSelectedIds: ({ companyId }) => ({ company_id: companyId }),
})
