/*
 * Defines the Compare section, whose component is imported when `load` is called.
 */
import { defineDesignStudioSection } from '../defineDesignStudioSection.ts'

export const compare = defineDesignStudioSection({
  name: 'Compare',
  load: () => import('./Compare.tsx'),
})
