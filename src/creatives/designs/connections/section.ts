import { defineDesignStudioSection } from '../defineSection.ts'

export const connections = defineDesignStudioSection({
  name: 'Connections',
  load: () => import('./Connections.tsx'),
})
