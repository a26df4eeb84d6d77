import { randomUUID } from 'node:crypto'
import type { Turn } from '../../assistant/answer.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { pdf } from '../../company/pdf.ts'
import files from '../files/files.ts'
import plans, { type Plan } from './plans.ts'
import plansResources from './resources.ts'
import type { StoredEntry } from './storedEntries.ts'

const skills: Skill[] = [
  {
    example: 'Draft a plan for opening a second location this fall',
    hears: /^(?:draft|write|make|create|add)(?: me)? an? (?:new )?plan (?:for|to|about)[: ]+(.+)$/i,
    answer({ world }, subject = '') {
      const name = subject.charAt(0).toUpperCase() + subject.slice(1)
      const plan = world
        .use(plans)
        .create({ name, plan_type: 'project', full_text: draftOf(subject) })
      return {
        steps: ['Looking at similar plans…', 'Writing the plan…'],
        text: `“${name}” is in your plans, with its first steps in order. Change whatever doesn’t fit.`,
        events: [
          {
            type: 'resource_changed',
            operation_id: randomUUID(),
            panels: ['plans'],
            resource_id: plan.id,
            open: true,
          },
        ],
      }
    },
  },
  {
    hears: /^generate a print-friendly pdf containing the full saved (?:plan|content for) "(.+?)"/i,
    answer(turn, title = '') {
      const { world } = turn
      const plan = planWith(turn, title)
      if (!plan) return { text: `I can’t find “${title}” among your plans.` }
      const lines = world.use(plans).entriesOf(plan.id).flatMap(linesOf)
      const name = `${title.toLowerCase().replaceAll(/[^a-z0-9]+/g, '-')}.pdf`
      const content = pdf(name, `# ${title}\n\n${lines.join('\n') || plan.full_text}`)
      const file = world.use(files).add({ content, title, origin: 'outputs' })
      world.use(plansResources).keepMade(file.id)
      return {
        steps: ['Reading the plan…', 'Laying out the pages…'],
        text: `Here it is: [${name}](/api/files/${file.id}/download). It is linked to the plan too.`,
        events: [changed('plans', plan.id), changed('files', file.id)],
      }
    },
  },
  {
    hears: /^help me schedule my saved plan "(.+?)"/i,
    answer(turn, title = '') {
      const plan = planWith(turn, title)
      if (!plan) return { text: `I can’t find “${title}” among your plans.` }
      const begin = plan.start_date ? ` It begins on ${plan.start_date}.` : ''
      return {
        steps: ['Reading the plan and its calendar…'],
        text: `Which steps of “${title}” shall I put into the calendar, and how long does each take?${begin}`,
      }
    },
  },
  {
    example: 'What is left in Storm season?',
    hears: /^what(?: is|['’]s) (?:left|open|next) (?:in|on|of) (?:my |the )?(?:plan )?(.+)$/i,
    answer(turn, title = '') {
      const plan = planWith(turn, title)
      if (!plan) return null
      const open = turn.world
        .use(plans)
        .entriesOf(plan.id)
        .filter(({ status }) => status === 'pending')
      return {
        steps: ['Reading the plan…'],
        text:
          open.length === 0
            ? `Everything in “${plan.name}” is done.`
            : `Left in “${plan.name}”:\n\n${open.map((entry) => `- ${entry.title}`).join('\n')}`,
        events: [openPanel(turn, 'plans')],
      }
    },
  },
]
export default skills

/** The plan of this name, or the one that has such an entry. */
function planWith({ world }: Turn, title: string): Plan | undefined {
  const { all, entriesOf } = world.use(plans)
  const wanted = title.toLowerCase()
  return (
    all().find(({ name }) => name.toLowerCase() === wanted) ??
    all().find(({ id }) => entriesOf(id).some((entry) => entry.title.toLowerCase() === wanted))
  )
}

/** All that is written about an entry; a section begins with a heading. */
const linesOf = (entry: StoredEntry): string[] => {
  const { kind, title, schedule, body, overview, instructions, notes } = entry
  const when = [schedule.item_date, schedule.item_time].filter(Boolean).join(' ')
  return [
    kind === 'section' ? `\n## ${title}` : `- ${[title, when].filter(Boolean).join(', ')}`,
    ...[body, overview, instructions, notes].flatMap((text) => text || []),
  ]
}

const draftOf = (subject: string) => `Find out:
- What ${subject} costs, and who pays
- Who is free to help
Get ready:
- Write down what has to be bought
- Put the dates into the calendar
Do it:
- Walk through the list with the crew
- Note what should go better next time`
