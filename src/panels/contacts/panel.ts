import { definePanel, type FrameFacts } from '../../kit/panels/index.ts'

/** Clients of the account only have a personal address book. */
const reads = ({ role }: FrameFacts) => ({ personalOnly: role === 'client' })

export const contacts = definePanel({
  id: 'contacts',
  load: () => import('./list/ContactsPanel.tsx'),
  names: { assistant: 'contacts', dashboard: 'contacts' },
  reads,
  props: (host, _on, { personalOnly }) => ({
    personalOnly,
    onView: (contactId: number) => host.step('contact_view', { contactId, backTo: 'list' }),
    onEdit: (contactId: number | 'new') => host.step('contact_edit', { contactId, backTo: 'list' }),
    onAsk: host.askBeside,
  }),
})

export const contactView = definePanel({
  id: 'contact_view',
  load: () => import('./view/ContactViewPanel.tsx'),
  defaultTarget: { contactId: null, backTo: null },
  selected: ({ contactId }) => ({ contact_id: contactId }),
  reads,
  props: (host, { contactId }, { personalOnly }) => ({
    contactId,
    personalOnly,
    onEdit: (id: number) => host.step('contact_edit', { contactId: id, backTo: 'view' }),
    onGone: () => host.back(),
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
  selected: ({ contactId }) => ({ contact_id: contactId === 'new' ? null : contactId }),
  leaveQuestion: 'Discard unsaved Contact changes?',
  reads,
  props: (host, { contactId }, { personalOnly }) => ({
    contactId,
    personalOnly,
    onSaved() {
      if (contactId === 'new') host.back('soon')
    },
  }),
})
