import { defineSection } from '../../defineSection.ts'

export const brief = defineSection({ name: 'Brief', load: () => import('./Brief.tsx') })
