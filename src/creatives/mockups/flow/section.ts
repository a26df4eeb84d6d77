import { defineSection } from '../../designs/defineSection.ts'

export const prototype = defineSection({ name: 'Prototype', load: () => import('./Prototype.tsx') })
