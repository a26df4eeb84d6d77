import type { Topic } from '../../assistant/topics.ts'
import routines, { IN_FLIGHT } from './routines.ts'

export const topics: readonly Topic[] = [
  {
    called: 'routines',
    hears: /\broutines?\b/i,
    states: ['active', 'draft', 'paused', 'archived'],
    panel: 'routines',
    example: 'What did my routine find about Harbor Street?',
    entries(world) {
      const { listed, runsOf } = world.use(routines)
      return listed().map(({ id, name, slug, status, description, trigger_aliases }) => {
        const last = runsOf(id).find((run) => !IN_FLIGHT.has(run.status))
        return {
          id,
          title: name,
          is: [status],
          changed: last?.started_at,
          about: [slug, trigger_aliases],
          needs: last?.status === 'failure' ? last.error_message : null,
          facts: { Does: description },
          text: last?.summary,
        }
      })
    },
  },
]
