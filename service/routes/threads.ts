/*
 * Answers with no threads: the list inside an object, the search as a bare array.
 */
import type { World } from '../world.ts'

export default function threads(world: World) {
  world.on('GET /api/chat/threads', () => ({ threads: [] }))
  world.on('GET /api/threads/search', () => [])
}
