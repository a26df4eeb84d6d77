import type { Turn } from '../../assistant/answer.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import goals, { type StoredGoal } from './goals.ts'

const skills: Skill[] = [
  {
    example: 'Add a goal: answer every call within an hour',
    hears: /^(?:add|create|make|set|new)(?: me)?(?: an?)?(?: new)? goal\b[:,]?(?: to)? (.+)$/i,
    answer(turn, wanted = '') {
      const title = wanted.charAt(0).toUpperCase() + wanted.slice(1)
      const goal = turn.world.use(goals).add({ title })
      return {
        steps: ['Writing it down…'],
        text: `“${title}” is among your goals. Say how you want to measure it, or add its first steps.`,
        events: [openPanel(turn, 'goals'), changed('goals', goal.id)],
      }
    },
  },
  {
    example: 'How am I doing with my goal of ten new customers?',
    hears: /^how (?:am i|are we) doing (?:with|on) (?:my |the |our )?goal(?: of| to)? (.+)$/i,
    answer: (turn, wanted) =>
      withGoal(turn, wanted, (goal) => ({
        steps: ['Reading your goal…'],
        text: standingOf(turn, goal),
        events: [openPanel(turn, 'goals')],
      })),
  },
  {
    hears: /^help me decide the next useful step toward my goal "(.+?)"/i,
    answer: (turn, wanted) =>
      withGoal(turn, wanted, (goal) => {
        const next = goal.steps.find(({ completed }) => !completed)
        return {
          steps: ['Reading your goal…', 'Looking at what is open…'],
          text: next
            ? `${standingOf(turn, goal)}\n\nThe next step on your own list is “${next.title}”. Shall I put it into your day?`
            : `${standingOf(turn, goal)}\n\nIt has no open step. What could you do this week that takes less than an hour?`,
        }
      }),
  },
  {
    hears: /^help me schedule my saved goal "(.+?)"/i,
    answer: (turn, wanted) =>
      withGoal(turn, wanted, ({ title, target_date }) => ({
        steps: ['Reading the goal and its calendar…'],
        text: `How much time do you want to keep free for “${title}”, and on which days?${target_date ? ` It is due on ${target_date}.` : ''}`,
      })),
  },
]
export default skills

function withGoal(
  { world }: Turn,
  wanted = '',
  say: (goal: StoredGoal) => ReturnType<Skill['answer']>,
) {
  const words = wanted.toLowerCase().replace(/[?.!]+$/, '')
  const goal = world
    .use(goals)
    .all()
    .find(({ title, status }) => status !== 'deleted' && title.toLowerCase().includes(words))
  return goal ? say(goal) : { text: `I can’t find a goal like “${words}”.` }
}

function standingOf({ world }: Turn, goal: StoredGoal): string {
  const { title, steps, metric_current, metric_target, metric_unit, text_current } = world
    .use(goals)
    .view(goal)
  if (metric_current !== null)
    return `“${title}” stands at ${metric_current} of ${metric_target ?? '?'} ${metric_unit}.`
  if (text_current) return `The latest entry for “${title}” is ${text_current}.`
  const done = steps.filter(({ completed }) => completed).length
  return `Of the steps toward “${title}”, ${done} of ${steps.length} are done.`
}
