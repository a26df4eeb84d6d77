import type { World } from '../world.ts'

/** Which tools the menu offers: everything, until somebody hides an entry. */
export default function toolMenu(world: World) {
  const workspace = { effective: {}, can_manage: true }
  world.on('GET /api/tool-menu/workspace', () => workspace)
}
