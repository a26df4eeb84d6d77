import { defineDialog } from '../../../kit/panels/index.ts'

export const saveToCampaign = defineDialog({
  name: 'save_to_campaign',
  load: () => import('./SaveAnswerDialog.tsx'),
})
