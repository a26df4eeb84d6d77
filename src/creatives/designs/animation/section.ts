import { defineDesignStudioSection } from '../defineSection.ts'

export const animation = defineDesignStudioSection({
  name: 'Animation',
  load: () => import('./Animation.tsx'),
})
