import type { World } from '../world.ts'

/** Which tools the menu offers: everything, until somebody hides an entry. */
export default function toolMenu(world: World) {
  return world.record('/api/tool-menu/workspace', { sample: { effective: {}, can_manage: true } })
}
