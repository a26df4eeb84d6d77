import { defineSection } from '../defineSection.ts'

export const animation = defineSection({
  name: 'Animation',
  load: () => import('./Animation.tsx'),
})
