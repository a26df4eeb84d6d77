import { formatDay } from '../../../src/lib/time.ts'
import type { Topic } from '../../assistant/topics.ts'
import goals, { type StoredGoal } from './goals.ts'
import { isBehind, standingOf } from './standing.ts'

export const topics: readonly Topic[] = [
  {
    called: 'goals',
    hears: /\bgoals?\b/i,
    states: ['active', 'paused', 'completed', 'archived'],
    panel: 'goals',
    example: 'Which of my goals are on track?',
    entries: (world) =>
      world
        .use(goals)
        .all()
        .filter(({ status }) => status !== 'deleted')
        .toSorted((a, b) => Number(b.status === 'active') - Number(a.status === 'active'))
        .map((goal) => {
          const next = goal.steps.find(({ completed }) => !completed)
          return {
            id: goal.id,
            title: goal.title,
            is: [goal.status],
            on: goal.target_date || null,
            changed: goal.history[0]?.created_at,
            needs: isBehind(world, goal) ? 'It is behind its time.' : null,
            facts: { Standing: standingOf(world, goal), 'Next step': next?.title },
            text: [goal.outcome, readingsOf(goal)].filter(Boolean).join('\n\n'),
          }
        }),
  },
]

/** How it has developed, the latest first. */
const readingsOf = ({ history }: StoredGoal) =>
  history
    .filter(({ value }) => value)
    .slice(0, 6)
    .map(({ value, unit, created_at }) => `- ${formatDay(created_at)}: ${value} ${unit}`)
    .join('\n')
