import { defineSection } from '../defineSection.ts'

export const editor = defineSection({
  name: 'Design',
  load: () => import('./DesignEditor.tsx'),
})
