import { defineDesignStudioSection } from '../defineSection.ts'

export const editor = defineDesignStudioSection({
  name: 'Design',
  load: () => import('./DesignEditor.tsx'),
})
