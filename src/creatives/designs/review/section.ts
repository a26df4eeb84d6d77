import { defineDesignStudioSection } from '../defineSection.ts'

export const review = defineDesignStudioSection({
  name: 'Review',
  load: () => import('./Review.tsx'),
})
