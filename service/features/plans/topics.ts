/*
 * Makes plans a topic of the assistant. Each plan becomes an entry with its status, dates and
 * pending steps, and a request that mentions a calendar or schedule gets appointment times for
 * those steps. `entries` hands out the plan's ID, which comes back to `opens` and `answer` and is
 * converted to a number there before plans are looked up.
 */
import { randomUUID } from 'node:crypto'
import type { Topic } from '../../assistant/topics.ts'
import { dateFromNow } from '../../company/dates.ts'
import type { World } from '../../world/world.ts'
import { proposeAppointmentTimes } from '../calendar/planning.ts'
import plans from './plans.ts'

export const topics: readonly Topic[] = [
  {
    called: 'plans',
    pattern: /\bplans?\b/i,
    states: ['active', 'draft', 'paused', 'completed', 'archived'],
    panel: 'plans',
    opens: (_turn, { id }) => openPlan(Number(id)),
    example: 'What is left in Storm season?',
    entries(world) {
      const { all, getEntries } = world.use(plans)
      return all().map(({ id, name, status, start_date, updated_at, instructions }) => {
        // An entry whose status is null isn't a step. Of five entries, two without a status and
        // one pending, `Open` says “1 of 3 steps open”.
        const steps = getEntries(id).filter((it) => it.status !== null)
        const pendingSteps = steps.filter((it) => it.status === 'pending')
        return {
          id,
          title: name,
          is: [status],
          on: start_date,
          changed: updated_at,
          facts: {
            Next: pendingSteps[0]?.title,
            Open: steps.length > 0 ? `${pendingSteps.length} of ${steps.length} steps open` : null,
          },
          text: [instructions, pendingSteps.map(({ title }) => `- ${title}`).join('\n')]
            .filter(Boolean)
            .join('\n\n'),
        }
      })
    },
    acts: [
      {
        pattern: /\bcalendar\b|\bschedule\b/i,
        answer(turn, { id, title }) {
          // The first three pending steps, in the order of `getEntries`, are enough for one
          // proposal. The check below must come first, so that no times are proposed for an empty
          // list.
          const open = getOpenPlanStepTitles(turn.world, Number(id)).slice(0, 3)
          if (open.length === 0) return { text: `Everything in “${title}” is done.` }
          const link = { link_kind: 'plan', link_id: String(id) } as const
          return proposeAppointmentTimes(
            turn,
            open,
            { from: dateFromNow(1), to: dateFromNow(14) },
            link,
          )
        },
      },
    ],
  },
]

export const getOpenPlanStepTitles = (world: World, planId: number) =>
  world
    .use(plans)
    .getEntries(planId)
    .filter(({ status }) => status === 'pending')
    .map(({ title }) => title)

/** Returns the event that opens a plan in its panel. */
export const openPlan = (id: number) => ({
  type: 'resource_changed' as const,
  operation_id: randomUUID(),
  panels: ['plans'],
  resource_id: id,
  open: true,
})
