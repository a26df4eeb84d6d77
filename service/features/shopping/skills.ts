import type { Answer, Turn } from '../../assistant/answer.ts'
import { createChangeEvent, openPanel, combineAnswers } from '../../assistant/events.ts'
import { isAboutOutside } from '../../assistant/lookUp.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalize } from '../../assistant/words.ts'
import supplies from './supplies.ts'

const skills: Skill[] = [
  {
    example: 'Add milk to my shopping list',
    pattern: /^(?:add|put) (.+) (?:to|on) (?:(?:my|the) (?:shopping|supply) list|the list\b.*)$/i,
    answer: add,
  },
  {
    example: 'I need printer toner',
    pattern:
      /^(?:(?:i|we) need|buy|order(?= more\b)) (?!(?:some )?more$|to\b|you\b|help\b|an?\b|the\b)(?:more |some )?(.+)$/i,
    answer: add,
  },
]
export default skills

const NUMBERS = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten']
const AMOUNT = new RegExp(`^(\\d+|${NUMBERS.join('|')}) (\\w+) of (.+)$`, 'i')

const NEXT = new RegExp(`(?:,|,? and) (?=(?:\\d+|${NUMBERS.join('|')}) \\w+ of )`, 'i')

/** "10 boxes of nails and 3 rolls of underlay" are two items. */
function add(turn: Turn, words = ''): Answer | null {
  if (isAboutOutside(turn.text)) return null
  return combineAnswers(words.split(NEXT).map((each) => addOne(turn, each)))
}

/** "20 boxes of nails by Friday" has the quantity 20, the unit "boxes" and the item "nails". */
function addOne(turn: Turn, words: string): Answer {
  const [what = '', day] = words.split(/ (?=by \w+$)/i)
  const [, count = '', unit, thing = what] = AMOUNT.exec(what) ?? []
  const { id, title } = turn.world.use(supplies).add({
    title: capitalize(thing.replace(/^the /i, '')),
    ...(unit && { unit, quantity: Number(count) || NUMBERS.indexOf(count.toLowerCase()) + 1 }),
    ...(day && { notes: capitalize(day) }),
  })
  return {
    steps: ['Writing it down…'],
    text: `“${title}” is on the shopping list${unit ? `: ${count} ${unit}` : ''}${day ? `, ${day}` : ''}.`,
    events: [openPanel(turn, 'purchasing'), createChangeEvent('supplies', id)],
  }
}
