import { definePanel } from '../../kit/panels/index.ts'

export const tutorials = definePanel({
  id: 'tutorials',
  load: () => import('./tutorials/VideoTutorialsPanel.tsx'),
  names: { assistant: 'video_tutorials' },
  defaultTarget: { focusRequest: null },
  props: (host, { focusRequest }) => ({
    focusRequest,
    onFocusRequestHandled: () => host.changeTarget({ focusRequest: null }),
  }),
})

export const faq = definePanel({
  id: 'faq',
  load: () => import('./faq/FaqPanel.tsx'),
  names: { assistant: 'faq', address: 'openFaq' },
  props: (host) => ({ onOpenGuide: () => host.open('help') }),
})

export const helpGuide = definePanel({
  id: 'help',
  load: () => import('./guide/HelpGuidePanel.tsx'),
  names: { assistant: 'help', address: 'openHelp' },
  wide: true,
})

export const privacy = definePanel({
  id: 'privacy',
  load: () => import('./privacy/PrivacyPolicyPanel.tsx'),
  names: { assistant: 'privacy', address: 'openPrivacy' },
})
