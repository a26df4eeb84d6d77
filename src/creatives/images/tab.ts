import { defineTab } from '../panel/defineTab.ts'

export const images = defineTab({ key: 'Media', load: () => import('./ImageStudio.tsx') })
