import { randomUUID } from 'node:crypto'
import type { UiEvent } from '../../src/lib/uiEvents.ts'
import { shortDate } from '../dates.ts'
import dailyTasks, { type DailyTask } from '../routes/daily-tasks.ts'
import files, { type StoredFile } from '../routes/files.ts'
import type { Table } from '../world.ts'
import type { Answer, Turn } from './answer.ts'

interface Skill {
  /** A sentence to try. */
  example?: string
  hears: RegExp
  /** Gets what the groups of `hears` caught. Null leaves the sentence to the next skill. */
  answer: (turn: Turn, ...caught: string[]) => Answer | null
}

/** What the assistant understands, in the order in which it is tried. */
export const SKILLS: Skill[] = [
  {
    example: 'Open my tasks',
    hears: /^(?:please )?(?:open|show)(?: me)?(?: my| the| our)? ([\w -]+?)(?: panel)?[.!?]?$/i,
    answer(turn, place) {
      const panel = panelNamed(place)
      if (!panel) return null
      return {
        steps: ['Opening it for you…'],
        text: `Here you are: ${place.toLowerCase()}.`,
        events: [openPanel(turn, panel)],
      }
    },
  },
  {
    example: 'Add a task: order paint',
    hears:
      /^add (?:a |an |another )?(?:new )?(?:(high|medium|low)[- ]priority )?task\b[:,]?\s*(?:to )?(.+)$/i,
    answer(turn, priority, title) {
      const task = tasksOf(turn).add({
        title,
        ...(priority && { priority: priority.toLowerCase() as DailyTask['priority'] }),
      })
      return {
        steps: ['Adding a task…'],
        text: `“${task.title}” is on your list for today.`,
        events: [openPanel(turn, 'daily_tasks'), changed('daily_tasks', task.id)],
      }
    },
  },
  {
    example: 'Rename my task order paint to order white paint',
    hears: /^rename (?:my |the )?task (.+) to (.+)$/i,
    answer(turn, wanted, title) {
      const task = taskLike(turn, wanted)
      if (!task) return { text: `I can't find a task like “${wanted}”.` }
      tasksOf(turn).change(task.id, { title })
      return {
        steps: ['Renaming the task…'],
        text: `“${task.title}” is now “${title}”.`,
        events: [changed('daily_tasks', task.id)],
      }
    },
  },
  {
    example: 'Complete the task order paint',
    hears: /^(?:complete|finish|check off) (?:my |the )?task[:,]? (.+)$/i,
    answer(turn, wanted) {
      const task = taskLike(turn, wanted)
      if (!task) return { text: `I can't find a task like “${wanted}”.` }
      tasksOf(turn).change(task.id, { completed_at: new Date().toISOString() })
      return {
        steps: ['Checking it off…'],
        text: `Done: “${task.title}”.`,
        events: [changed('daily_tasks', task.id)],
      }
    },
  },
  {
    example: 'Change the heading of my page to Roofs that last',
    hears: /^change the heading of (?:my|the) page to (.+)$/i,
    answer({ world }, heading) {
      const page = revisePage(world.use(files), heading)
      if (!page) return { text: 'Save a page to Files first, then I can change it.' }
      return {
        steps: ['Changing the page…'],
        text: `It now says “${heading}”. The version before is still there.`,
        events: [changed('files', page.id)],
      }
    },
  },
  {
    example: 'What should I do today?',
    hears: /\b(?:today|to do|next)\b.*\?$/i,
    answer(turn) {
      const open = tasksOf(turn)
        .all()
        .filter((task) => !task.completed_at)
      const list = open.map(
        (task) => `- ${task.title}${task.priority === 'high' ? ' **(first)**' : ''}`,
      )
      return {
        steps: ['Checking your tasks…', 'Checking your calendar…'],
        text:
          open.length === 0
            ? 'Nothing is left for today.'
            : `On your list for today:\n\n${list.join('\n')}`,
      }
    },
  },
  {
    example: 'Which quotes are open?',
    hears: /\bquotes?\b/i,
    answer: () => ({
      steps: ['Checking your open quotes…', 'Checking your email…'],
      text: `Three quotes are waiting, worth **$18,420** together. Call about Harbor Street first: it runs out this week.

| Quote | Sent | Amount |
| --- | --- | ---: |
| Harbor Street roof | ${shortDate(-10)} | $11,900 |
| Milton Bakery gutters | ${shortDate(-7)} | $4,280 |
| Oak Lane repair | ${shortDate(-4)} | $2,240 |`,
    }),
  },
  {
    hears: /^(?:hi|hello|hey|good (?:morning|afternoon|evening))\b/i,
    answer: () => ({ text: 'Hello! Ask me which quotes are open, or tell me to add a task.' }),
  },
  {
    hears: /^(?:thanks|thank you)\b/i,
    answer: () => ({ text: 'You are welcome.' }),
  },
]

const tasksOf = ({ world }: Turn) => world.use(dailyTasks)

const taskLike = (turn: Turn, wanted: string) =>
  tasksOf(turn)
    .all()
    .find((task) => task.title.toLowerCase().includes(wanted.trim().toLowerCase()))

/** Saves the newest page with another heading, as the next version of it. */
function revisePage(stored: Table<StoredFile>, heading: string): StoredFile | undefined {
  const pages = stored.all().filter(({ content }) => content.type === 'text/html')
  const page = pages.toSorted((a, b) => a.created_at.localeCompare(b.created_at)).at(-1)
  if (!page) return undefined
  const { content, title } = page
  const series = page.series ?? String(page.id)
  const change = `<script>document.querySelector('h1').textContent = ${JSON.stringify(heading)}</script>`
  stored.change(page.id, { series })
  return stored.add({
    content: new File([content, change], content.name, { type: content.type }),
    title,
    series,
  })
}

const openPanel = ({ threadId, navigationToken }: Turn, panel: string): UiEvent => ({
  type: 'workspace_open',
  thread_id: threadId,
  panel,
  navigation_token: navigationToken,
})

const changed = (panel: string, id: number): UiEvent => ({
  type: 'resource_changed',
  operation_id: randomUUID(),
  panels: [panel],
  resource_id: id,
})

/** "meeting notes" is `meeting_notes`; some panels have other names in daily life. */
function panelNamed(place: string): string | undefined {
  const name = place.toLowerCase()
  return OTHER_NAMES[name] ?? PANELS.find((panel) => panel === name.replaceAll(/[ -]/g, '_'))
}

const PANELS = [
  'calendar',
  'campaigns',
  'companies',
  'contacts',
  'creatives',
  'daily_tasks',
  'dashboard',
  'faq',
  'files',
  'goals',
  'help',
  'integrations',
  'lead_tracker',
  'market_intelligence',
  'meeting_notes',
  'newsletters',
  'plans',
  'privacy',
  'profile',
  'projects',
  'purchasing',
  'reminders',
  'routines',
  'service_requests',
  'time_tracking',
  'workbench',
  'workflows',
]

const OTHER_NAMES: Record<string, string> = {
  tasks: 'daily_tasks',
  'task list': 'daily_tasks',
  'to-do list': 'daily_tasks',
  email: 'email_inbox',
  inbox: 'email_inbox',
  notes: 'meeting_notes',
  expenses: 'expenses',
  finance: 'finance_desk',
  commerce: 'commerce_desk',
  supplies: 'purchasing',
  websites: 'website_manager',
  tutorials: 'video_tutorials',
  memory: 'memory_manager',
  users: 'user_manager',
  usage: 'usage_analytics',
  settings: 'system_settings',
  company: 'my_company',
  'prompt library': 'prompt_library',
  reviews: 'document_review_library',
  'document reviews': 'document_review_library',
}
