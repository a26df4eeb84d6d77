import { defineDesignStudioSection } from '../defineDesignStudioSection.ts'

export const review = defineDesignStudioSection({
  name: 'Review',
  load: () => import('./Review.tsx'),
})
