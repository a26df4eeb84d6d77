import { defineDialog } from '../../../kit/panels/index.ts'

export const secondOpinion = defineDialog({
  name: 'second_opinion',
  load: () => import('./SecondOpinionPanel.tsx'),
})
