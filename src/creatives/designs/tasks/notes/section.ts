/*
 * Registers the Notes section, whose component is imported when `load` runs.
 */
import { defineDesignStudioSection } from '../../defineDesignStudioSection.ts'

export const notes = defineDesignStudioSection({ name: 'Notes', load: () => import('./Notes.tsx') })
