import { defineDialog } from '../../../kit/panels/index.ts'

export const promptLibrary = defineDialog({
  name: 'prompt_library',
  load: () => import('./PromptLibrary.tsx'),
})
