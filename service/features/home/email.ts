/*
 * Serves the recorded inbox activity and remembers, in memory, which messages the user has marked
 * as reviewed. Both endpoints build their answer with activity(), so a change shows at once.
 */
import { sampleEmail } from './sample.ts'
import { refuse, type World } from '../../world/world.ts'

/** What the monitoring of the inboxes has recorded, and what the user has looked at. */
export function dashboardEmail(world: World) {
  const { section, items, accounts } = sampleEmail()
  const reviewed = new Set<unknown>()

  const activity = () => ({
    items: items.map((item) => ({ ...item, reviewed: reviewed.has(item.id) })),
    accounts,
    to_review: items.length - reviewed.size,
    review_available: true,
    monitoring_available: true,
    limited: false,
    error: null,
    refreshed_at: new Date().toISOString(),
  })
  world.on('GET /api/dashboard/email-activity', () => ({ ...activity(), email: section }))
  world.on('PUT /api/dashboard/email-activity/review', ({ json }) => {
    const { id, reviewed: isReviewed } = json<{ id: number; reviewed: boolean }>()
    // Unknown ids must not enter the set, since to_review subtracts its size from the number of
    // messages: three messages with one reviewed leave 2.
    if (!items.some((item) => item.id === id)) throw refuse(404, 'This message is gone.')
    if (isReviewed) reviewed.add(id)
    else reviewed.delete(id)
    return activity()
  })
  return { email: () => section }
}
