import { defineSection } from '../defineSection.ts'

export const review = defineSection({ name: 'Review', load: () => import('./Review.tsx') })
