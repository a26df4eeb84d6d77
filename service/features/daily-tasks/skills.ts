import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import { isAboutOutside } from '../../assistant/lookUp.ts'
import type { Skill } from '../../assistant/skills.ts'
import dailyTasks, { type DailyTask } from './tasks.ts'

const skills: Skill[] = [
  {
    example: 'Add a task: order paint',
    hears:
      /^(?:add|create|make|new)(?: an?| another)?(?: new)?(?: (high|medium|low)[- ]priority)? task\b(?! in )[:,]?(?: to)? (.+)$/i,
    answer: (turn, priority, title = '') =>
      add(turn, {
        title,
        ...(priority && { priority: priority.toLowerCase() as DailyTask['priority'] }),
      }),
  },
  {
    hears: /^(?:add|put) (.+) (?:to|on) (?:my|the) (?:(?:task |to-?do )?list|(?:daily )?tasks)$/i,
    answer: (turn, title = '') => add(turn, { title }),
  },
  {
    example: 'Rename my task order paint to order white paint',
    hears: /^rename (?:my |the )?(?:task )?(.+) to (.+)$/i,
    answer: (turn, wanted, title = '') =>
      withTask(turn, wanted, (task) => {
        turn.world.use(dailyTasks).change(task.id, { title })
        return { steps: ['Renaming the task…'], text: `“${task.title}” is now “${title}”.` }
      }),
  },
  {
    example: 'Complete the task order paint',
    hears:
      /^(?:complete|finish|check off|mark) (?:my |the )?(?:task[:,]? )?(.+?)(?: (?:as )?(?:done|completed?))?$/i,
    answer: (turn, wanted) =>
      withTask(turn, wanted, (task) => {
        turn.world.use(dailyTasks).change(task.id, { completed_at: new Date().toISOString() })
        return { steps: ['Checking it off…'], text: `Done: “${task.title}”.` }
      }),
  },
  {
    example: 'Delete the task order paint',
    hears: /^(?:delete|remove) (?:my |the )?task[:,]? (.+)$/i,
    answer: (turn, wanted) =>
      withTask(turn, wanted, (task) => {
        turn.world.use(dailyTasks).remove(task.id)
        return { steps: ['Removing the task…'], text: `“${task.title}” is off your list.` }
      }),
  },
  {
    example: 'What should I do today?',
    hears:
      /^(?:what|which|list|read)\b(?!.*\b(?:shopping|set up)\b).*\b(?:today|to do|next|tasks|list)$/i,
    answer({ world, text }) {
      if (isAboutOutside(text)) return null
      const tasks = world.use(dailyTasks).all()
      const open = tasks.filter(({ completed_at }) => !completed_at)
      const lines = open.map(
        ({ title, priority }) => `- ${title}${priority === 'high' ? ' **(first)**' : ''}`,
      )
      return {
        steps: ['Checking your tasks…', 'Checking your calendar…'],
        text:
          lines.length === 0
            ? 'Nothing is left for today.'
            : `On your list for today:\n\n${lines.join('\n')}`,
      }
    },
  },
]
export default skills

function add(turn: Turn, input: Partial<DailyTask>): Answer {
  const task = turn.world.use(dailyTasks).add(input)
  return {
    steps: ['Adding a task…'],
    text: `“${task.title}” is on your list for today.`,
    events: [openPanel(turn, 'daily_tasks'), changed('daily_tasks', task.id)],
  }
}

/** Without such a task the sentence may be about something else. */
function withTask(turn: Turn, wanted = '', act: (task: DailyTask) => Answer): Answer | null {
  const tasks = turn.world.use(dailyTasks).all()
  const task = tasks.find(({ title }) => title.toLowerCase().includes(wanted.trim().toLowerCase()))
  if (!task) return null
  return { ...act(task), events: [changed('daily_tasks', task.id)] }
}
