import { defineDesignStudioSection } from '../../defineSection.ts'

export const brief = defineDesignStudioSection({ name: 'Brief', load: () => import('./Brief.tsx') })
