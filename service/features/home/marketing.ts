import type { World } from '../../world/world.ts'
import dashboard from './dashboard.ts'
import { createSampleDashboardSections } from './sample.ts'

type Marketing = ReturnType<typeof createSampleDashboardSections>['marketing']
type Counts = Omit<Marketing, 'actions'>

/**
 * The dashboard's section about campaigns, newsletters and website chats. Each of these features
 * adds its own numbers: `world.use(marketing).registerCounts('campaigns', () => …)`.
 */
export default function marketing(world: World) {
  const section: Marketing = createSampleDashboardSections().marketing
  const counts = new Map<keyof Counts, () => object>()
  world.use(dashboard).registerSection('marketing', () => ({
    ...section,
    ...Object.fromEntries([...counts].map(([name, read]) => [name, read()])),
  }))
  return {
    registerCounts: <Name extends keyof Counts>(name: Name, read: () => Counts[Name]) =>
      void counts.set(name, read),
  }
}
