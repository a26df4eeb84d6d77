import { defineDesignStudioSection } from '../defineDesignStudioSection.ts'

export const connections = defineDesignStudioSection({
  name: 'Connections',
  load: () => import('./Connections.tsx'),
})
