import { defineSection } from '../defineSection.ts'

export const compare = defineSection({ name: 'Compare', load: () => import('./Compare.tsx') })
