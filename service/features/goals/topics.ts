import type { Topic } from '../../assistant/topics.ts'
import goals, { type StoredGoal } from './goals.ts'
import { standingOf } from './standing.ts'

const isBehind = ({ status, target_date }: StoredGoal) =>
  status === 'active' && target_date !== '' && Date.parse(target_date) < Date.now()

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
            needs: isBehind(goal) ? 'Its day has passed.' : null,
            facts: { Standing: standingOf(world, goal), 'Next step': next?.title },
            text: goal.outcome,
          }
        }),
  },
]
