import { definePanel } from '../../kit/panels/index.ts'

export const serviceRequests = definePanel({
  id: 'service_requests',
  load: () => import('./ServiceRequestsPanel.tsx'),
  names: {
    assistant: 'service_requests',
    dashboard: 'serviceRequests',
    address: 'openServiceRequests',
  },
  wide: true,
  defaultTarget: {
    initialRequestId: null,
    initialTab: null,
    initialCallId: null,
    settingsFocus: null,
  },
  props: (host, target) => ({ host, target }),
  leaveQuestion: 'Discard unsaved Service Request changes?',
})
