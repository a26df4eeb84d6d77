import { definePanel } from '../kit/panels/index.ts'

export const creatives = definePanel({
  id: 'creatives',
  load: () => import('./SharedCreativePanel.tsx'),
  opensOn: { selection: null },
  // What was shared into a project can be read before there is a studio.
  needs: 'selection',
  selected: ({ selection }) => ({ ...selection }),
  props: (_host, { selection }) => ({ selection }),
})
