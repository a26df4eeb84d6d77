/*
 * Registers the Assets section of the design studio, whose component is imported when `load` runs.
 */
import { defineDesignStudioSection } from '../../defineDesignStudioSection.ts'

export const assets = defineDesignStudioSection({
  name: 'Assets',
  load: () => import('./Assets.tsx'),
})
