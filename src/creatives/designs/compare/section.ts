import { defineDesignStudioSection } from '../defineSection.ts'

export const compare = defineDesignStudioSection({
  name: 'Compare',
  load: () => import('./Compare.tsx'),
})
