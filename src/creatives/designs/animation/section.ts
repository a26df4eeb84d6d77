/*
 * Declares the Animation section, whose component is imported when `load` is called.
 */
import { defineDesignStudioSection } from '../defineDesignStudioSection.ts'

export const animation = defineDesignStudioSection({
  name: 'Animation',
  load: () => import('./Animation.tsx'),
})
