import { defineDesignStudioSection } from '../../designs/defineDesignStudioSection.ts'

export const prototype = defineDesignStudioSection({
  name: 'Prototype',
  load: () => import('./DesignMockupSection.tsx'),
})
