import { changed, openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import supplies from './supplies.ts'

const skills: Skill[] = [
  {
    example: 'Add milk to my shopping list',
    hears: /^(?:add|put) (.+) (?:to|on) (?:my|the) (?:shopping|supply) list$/i,
    answer: (turn, title = '') => add(turn, title),
  },
  {
    example: 'I need printer toner',
    hears: /^(?:i|we) need (?!to\b|you\b|help\b|an?\b|the\b)(?:more |some )?(.+)$/i,
    answer: (turn, title = '') => add(turn, title),
  },
]
export default skills

function add(turn: Parameters<Skill['answer']>[0], text: string) {
  const title = text.charAt(0).toUpperCase() + text.slice(1)
  const { id } = turn.world.use(supplies).add({ title })
  return {
    steps: ['Writing it down…'],
    text: `“${title}” is on the shopping list.`,
    events: [openPanel(turn, 'purchasing'), changed('supplies', id)],
  }
}
