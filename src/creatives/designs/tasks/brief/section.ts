/*
 * Registers the Brief section, whose component is imported when `load` runs.
 */
import { defineDesignStudioSection } from '../../defineDesignStudioSection.ts'

export const brief = defineDesignStudioSection({ name: 'Brief', load: () => import('./Brief.tsx') })
