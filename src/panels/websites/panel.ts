import { definePanel } from '../../kit/panels/index.ts'

export const websiteManager = definePanel({
  id: 'website_manager',
  load: () => import('./WebsiteManagerPanel.tsx'),
  names: {
    assistant: 'website_manager',
    dashboard: 'websiteManager',
    address: 'openWebsiteManager',
  },
  defaultTarget: { initialScreen: 'chooser', initialSite: null },
  props: (host, target) => ({ host, screen: target.initialScreen, site: target.initialSite }),
  leaveQuestion: 'Discard unsaved Website changes?',
})
