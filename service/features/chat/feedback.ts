/*
 * Stores the ratings posted for answers in a map and returns that map, so code that holds it also
 * sees ratings that arrive later.
 */
import { refuse, type World } from '../../world/world.ts'

type Rating = 'up' | 'down'

interface FeedbackPost {
  thread_id: number
  message_id: string
  rating: Rating
}

/** The user's ratings of answers, by message id. */
export default function feedback(world: World): Map<string, Rating> {
  const ratings = new Map<string, Rating>()
  world.on('POST /api/feedback', ({ json }) => {
    const { thread_id, message_id, rating } = json<FeedbackPost>()
    if (!thread_id || !message_id || (rating !== 'up' && rating !== 'down'))
      throw refuse(422, 'Choose an answer and its rating.')
    // A second rating of the same message replaces the first.
    ratings.set(message_id, rating)
  })
  return ratings
}
