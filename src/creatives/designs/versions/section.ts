import { defineDesignStudioSection } from '../defineSection.ts'

export const versions = defineDesignStudioSection({
  name: 'Versions',
  load: () => import('./Versions.tsx'),
})
