import { defineSection } from '../defineSection.ts'

export const versions = defineSection({
  name: 'Versions',
  load: () => import('./Versions.tsx'),
})
