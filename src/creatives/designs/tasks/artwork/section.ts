import { defineDesignStudioSection } from '../../defineSection.ts'

export const assets = defineDesignStudioSection({
  name: 'Assets',
  load: () => import('./Assets.tsx'),
})
