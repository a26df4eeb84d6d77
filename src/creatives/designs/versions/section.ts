import { defineDesignStudioSection } from '../defineDesignStudioSection.ts'

export const versions = defineDesignStudioSection({
  name: 'Versions',
  load: () => import('./Versions.tsx'),
})
