import { definePanel, type AppFacts } from '../../kit/panels/index.ts'

/**
 * Returns whether the user only has a personal address book. This is the case for clients of the
 * account.
 */
const getPersonalOnlyProp = ({ role }: AppFacts) => ({ personalOnly: role === 'client' })

export const contacts = definePanel({
  id: 'contacts',
  load: () => import('./list/ContactsPanel.tsx'),
  names: { assistant: 'contacts', dashboard: 'contacts' },
  selectAppFacts: getPersonalOnlyProp,
  props: (host, _on, { personalOnly }) => ({
    personalOnly,
    onView: (contactId: number) => host.openRelated('contact_view', { contactId, backTo: 'list' }),
    onEdit: (contactId: number | 'new') =>
      host.openRelated('contact_edit', { contactId, backTo: 'list' }),
    onAsk: host.prefillBeside,
  }),
})

export const contactView = definePanel({
  id: 'contact_view',
  load: () => import('./view/ContactViewPanel.tsx'),
  defaultTarget: { contactId: null, backTo: null },
  getSelectedIds: ({ contactId }) => ({ contact_id: contactId }),
  selectAppFacts: getPersonalOnlyProp,
  props: (host, { contactId }, { personalOnly }) => ({
    contactId,
    personalOnly,
    onEdit: (id: number) => host.openRelated('contact_edit', { contactId: id, backTo: 'view' }),
    onRemoved: () => host.goBack(),
    ...(host.hasTool('lead_tracker') && {
      onLead: (id: number) => host.open('lead_tracker', { launch: { id } }),
    }),
    ...(host.hasTool('market_intelligence') && {
      onList: (id: number) =>
        host.open('market_intelligence', { initialLaunch: { kind: 'job', id } }),
    }),
  }),
})

export const contactEdit = definePanel({
  id: 'contact_edit',
  load: () => import('./edit/ContactEditPanel.tsx'),
  defaultTarget: { contactId: null, backTo: null },
  getSelectedIds: ({ contactId }) => ({ contact_id: contactId === 'new' ? null : contactId }),
  leaveQuestion: 'Discard unsaved Contact changes?',
  selectAppFacts: getPersonalOnlyProp,
  props: (host, { contactId }, { personalOnly }) => ({
    contactId,
    personalOnly,
    onSaved() {
      if (contactId === 'new') host.goBack('soon')
    },
  }),
})
