import { defineDesignStudioSection } from '../../defineSection.ts'

export const notes = defineDesignStudioSection({ name: 'Notes', load: () => import('./Notes.tsx') })
