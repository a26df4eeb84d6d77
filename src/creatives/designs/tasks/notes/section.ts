import { defineSection } from '../../defineSection.ts'

export const notes = defineSection({ name: 'Notes', load: () => import('./Notes.tsx') })
