import type { World } from '../../world/world.ts'

/** The setup checklist, finished long ago. */
export default function gettingStarted(world: World) {
  const status = {
    completed: 8,
    total: 8,
    dismissed: true,
    groups: [],
    onboarding: { status: 'completed', current_step: 8 },
  }
  world.on('GET /api/getting-started', () => status)
}
