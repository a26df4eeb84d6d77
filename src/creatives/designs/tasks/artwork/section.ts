import { defineSection } from '../../defineSection.ts'

export const assets = defineSection({ name: 'Assets', load: () => import('./Assets.tsx') })
