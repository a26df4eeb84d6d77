import { definePanel } from '../../kit/panels/index.ts'

export const companyEdit = definePanel({
  id: 'company_edit',
  load: () => import('./editor/CompanyEditPanel.tsx'),
  opensOn: {
    companyId: 'my',
    initialTab: 'profile',
    initialDocumentId: null,
    initialTemplateAction: null,
    backTo: null,
  },
  props: (host, on) => ({
    companyId: on.companyId ?? 'my',
    isOwn: on.companyId === 'new' && on.backTo === 'my',
    tab: on.initialTab,
    opening: { documentId: on.initialDocumentId, templateAction: on.initialTemplateAction },
    onTab: (initialTab, { documentId, templateAction }) =>
      host.retarget({
        initialTab,
        initialDocumentId: documentId,
        initialTemplateAction: templateAction,
      }),
    onSaved(isCreated) {
      host.reload('companies')
      if (isCreated) host.back('soon')
    },
  }),
  selected: ({ companyId }) => ({ company_id: companyId }),
  leaveQuestion: 'Discard unsaved Company changes?',
})
