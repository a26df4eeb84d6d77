import { definePanel } from '../kit/panels/index.ts'

export const creatives = definePanel({
  id: 'creatives',
  load: () => import('./CreativesPanel.tsx'),
  names: { assistant: 'creatives' },
  wide: true,
  defaultTarget: { selection: null },
  getSelectedIds: ({ selection }) => ({ ...selection }),
  selectAppFacts: ({ creativesScope, threadId, model, expanded }) => ({
    scope: creativesScope,
    threadId,
    model,
    isExpanded: expanded === 'creatives',
  }),
  props: (host, { selection }, live) => ({ host, selection, ...live }),
})
