/*
 * Describes goals to the assistant as a topic: which entries exist, what is known about each, and
 * which sentences change them. An act picks its action from the user's sentence and hands it to
 * `runGoalAction`, which loads the goal by id, performs the action and reports the change.
 * Deleting is the exception, as it first asks a question and acts in the turn that confirms it.
 */
import { formatDate } from '../../../src/lib/time.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import goalActions from './actions.ts'
import goals, { type StoredGoal } from './goals.ts'
import { isGoalBehindSchedule, describeGoalProgress } from './describeGoalProgress.ts'

export const topics: readonly Topic[] = [
  {
    called: 'goals',
    pattern: /\bgoals?\b/i,
    states: ['active', 'paused', 'completed', 'archived'],
    panel: 'goals',
    example: 'Which of my goals are on track?',
    // Sorting only separates active goals from the rest. `toSorted` is stable, so within both
    // groups the order of the table is kept.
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
            needs: isGoalBehindSchedule(world, goal) ? 'It’s behind schedule.' : null,
            facts: { Progress: describeGoalProgress(world, goal), 'Next step': next?.title },
            text: [goal.outcome, formatLatestGoalValues(goal)].filter(Boolean).join('\n\n'),
          }
        }),
    acts: [
      {
        pattern: /\brename\b.* to /i,
        answer: (turn, { id }, { sentence }) =>
          runGoalAction(turn, id, 'update', { title: sentence.replace(/^.* to /i, '') }),
      },
      {
        pattern: /\b(?:delete|remove)\b/i,
        answer: (_turn, { id, title }) =>
          addYesNoQuestion(
            { text: `“${title}” would be deleted.` },
            'Should I delete it?',
            (nextTurn) => runGoalAction(nextTurn, id, 'delete', {}),
          ),
      },
      {
        pattern: /\b(?:complete|completed|finish|done|pause|on hold|resume|archive)\b/i,
        answer(turn, { id }, { sentence }) {
          // Words for finishing have no entry in `STATUSES` and fall through to `completed`. “Put
          // it on hold” gives `paused`, while “mark it as done” gives `completed`.
          const status = STATUSES.find(([pattern]) => pattern.test(sentence))?.[1] ?? 'completed'
          return runGoalAction(turn, id, 'status', { status })
        },
      },
    ],
  },
]

/**
 * The first match wins, so a sentence with both “pause” and “archive” pauses the goal.
 */
const STATUSES: [RegExp, StoredGoal['status']][] = [
  [/\b(?:pause|on hold)\b/i, 'paused'],
  [/\bresume\b/i, 'active'],
  [/\barchive\b/i, 'archived'],
]

function runGoalAction(
  { world }: Turn,
  id: Entry['id'],
  action: 'update' | 'status' | 'delete',
  data: Pick<Partial<StoredGoal>, 'status' | 'title'>,
): Answer {
  // The title comes from the goal that the action returns, not from the entry the user picked.
  const [{ title }, text] = world.use(goalActions)(action, world.use(goals).get(id), data)
  return { text: `“${title}”: ${text}`, events: [createResourceChangedEvent('goals', Number(id))] }
}

/** Formats the latest measured values of a goal as a list, newest first. */
const formatLatestGoalValues = ({ history }: StoredGoal) =>
  history
    .filter(({ value }) => value)
    .slice(0, 6)
    .map(({ value, unit, created_at }) => `- ${formatDate(created_at)}: ${value} ${unit}`)
    .join('\n')
