import type { World } from '../world.ts'

export default function webResearch(world: World) {
  world.on('GET /api/web-research/background', () => ({ active: [], completions: [] }))
}
