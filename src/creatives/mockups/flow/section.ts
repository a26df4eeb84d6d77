import { defineDesignStudioSection } from '../../designs/defineSection.ts'

export const prototype = defineDesignStudioSection({
  name: 'Prototype',
  load: () => import('./Prototype.tsx'),
})
