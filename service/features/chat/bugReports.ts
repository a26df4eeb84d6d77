/*
 * Accepts bug reports, refuses any without a title or description, and answers with a new id.
 */
import { refuse, type World } from '../../world/world.ts'

export default function bugReports(world: World) {
  world.on('POST /api/bug-reports', ({ json }) => {
    const { title, description } = json<Record<string, string>>()
    if (!title || !description) throw refuse(422, 'Title and description are required.')
    return { success: true, id: world.nextId() }
  })
}
