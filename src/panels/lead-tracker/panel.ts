import { definePanel } from '../../kit/panels/index.ts'

export const leadTracker = definePanel({
  id: 'lead_tracker',
  load: () => import('./LeadTrackerPanel.tsx'),
  names: { assistant: 'lead_tracker', dashboard: 'leadTracker' },
  wide: true,
  defaultTarget: { launch: null },
  leaveQuestion: 'Discard unsaved Lead Tracker changes?',
  props: (host, { launch }) => ({
    launch,
    onAsk: host.prefillBeside,
    onContact: (contactId: number) => host.open('contact_view', { contactId }),
  }),
})
