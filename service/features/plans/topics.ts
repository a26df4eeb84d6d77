import { randomUUID } from 'node:crypto'
import type { Topic } from '../../assistant/topics.ts'
import plans from './plans.ts'

export const topics: readonly Topic[] = [
  {
    called: 'plans',
    hears: /\bplans?\b/i,
    states: ['active', 'draft', 'paused', 'completed', 'archived'],
    panel: 'plans',
    opens: (_turn, { id }) => openPlan(Number(id)),
    example: 'What is left in Storm season?',
    entries(world) {
      const { all, entriesOf } = world.use(plans)
      return all().map(({ id, name, status, start_date, updated_at, instructions }) => {
        const steps = entriesOf(id).filter((it) => it.status !== null)
        const open = steps.filter((it) => it.status === 'pending')
        return {
          id,
          title: name,
          is: [status],
          on: start_date,
          changed: updated_at,
          facts: {
            Next: open[0]?.title,
            Open: steps.length > 0 ? `${open.length} of ${steps.length} steps open` : null,
          },
          text: [instructions, open.map(({ title }) => `- ${title}`).join('\n')]
            .filter(Boolean)
            .join('\n\n'),
        }
      })
    },
  },
]

/** Opens the panel on one plan. */
export const openPlan = (id: number) => ({
  type: 'resource_changed' as const,
  operation_id: randomUUID(),
  panels: ['plans'],
  resource_id: id,
  open: true,
})
