/*
 * Defines the "Design" studio section, whose editor is imported on demand.
 */
import { defineDesignStudioSection } from '../defineDesignStudioSection.ts'

export const editor = defineDesignStudioSection({
  name: 'Design',
  load: () => import('./DesignEditor.tsx'),
})
