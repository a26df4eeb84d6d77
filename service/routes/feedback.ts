import type { World } from '../world.ts'

/** The user's ratings of answers, by message id. */
export default function feedback(world: World): Map<string, 'up' | 'down'> {
  const ratings = new Map<string, 'up' | 'down'>()
  world.on('POST /api/feedback', ({ json }) => {
    const { message_id, rating } = json<{ message_id: string; rating: 'up' | 'down' }>()
    if (message_id && rating) ratings.set(message_id, rating)
    return { success: true }
  })
  return ratings
}
