import { defineSection } from '../defineSection.ts'

export const connections = defineSection({
  name: 'Connections',
  load: () => import('./Connections.tsx'),
})
