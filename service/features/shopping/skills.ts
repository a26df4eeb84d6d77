/*
 * Understands requests to buy something and puts the items on the shopping list. Both patterns
 * capture the words that name the items; these are split at each new amount, stored one by one,
 * and the answers are combined into one.
 */
import type { Answer, Turn } from '../../assistant/answer.ts'
import {
  createResourceChangedEvent,
  createOpenPanelEvent,
  combineAnswers,
} from '../../assistant/events.ts'
import { isAboutExternalService } from '../../assistant/lookUp.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalize } from '../../assistant/words.ts'
import supplies from './supplies.ts'

const skills: Skill[] = [
  {
    example: 'Add milk to my shopping list',
    pattern: /^(?:add|put) (.+) (?:to|on) (?:(?:my|the) (?:shopping|supply) list|the list\b.*)$/i,
    answer: addItemsToShoppingList,
  },
  {
    example: 'I need printer toner',
    pattern:
      /^(?:(?:i|we) need|buy|order(?= more\b)) (?!(?:some )?more$|to\b|you\b|help\b|an?\b|the\b)(?:more |some )?(.+)$/i,
    answer: addItemsToShoppingList,
  },
]
export default skills

const NUMBERS = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten']
const AMOUNT = new RegExp(`^(\\d+|${NUMBERS.join('|')}) (\\w+) of (.+)$`, 'i')

/**
 * Splits only where another amount follows, so "salt and pepper" stays one item.
 */
const ITEM_SEPARATOR = new RegExp(`(?:,|,? and) (?=(?:\\d+|${NUMBERS.join('|')}) \\w+ of )`, 'i')

/** Adds several items to the shopping list, as in "10 boxes of nails and 3 rolls of underlay". */
function addItemsToShoppingList(turn: Turn, words = ''): Answer | null {
  // Returns before anything is stored.
  if (isAboutExternalService(turn.text)) return null
  return combineAnswers(words.split(ITEM_SEPARATOR).map((each) => addShoppingItem(turn, each)))
}

/**
 * Adds an item to the shopping list. "20 boxes of nails by Friday" has the quantity 20, the unit
 * "boxes", the item "nails" and a note.
 */
function addShoppingItem(turn: Turn, words: string): Answer {
  // Only a single last word counts as the day: "by Friday" is split off, "by next week" stays in
  // the title.
  const [what = '', day] = words.split(/ (?=by \w+$)/i)
  const [, count = '', unit, thing = what] = AMOUNT.exec(what) ?? []
  // "three" isn't a number, so its index 2 plus 1 gives 3. Without a unit, the quantity is left to
  // the defaults of the table.
  const { id, title } = turn.world.use(supplies).add({
    title: capitalize(thing.replace(/^the /i, '')),
    ...(unit && { unit, quantity: Number(count) || NUMBERS.indexOf(count.toLowerCase()) + 1 }),
    ...(day && { notes: capitalize(day) }),
  })
  return {
    steps: ['Adding it to the list…'],
    text: `“${title}” is on the shopping list${unit ? `: ${count} ${unit}` : ''}${day ? `, ${day}` : ''}.`,
    events: [createOpenPanelEvent(turn, 'purchasing'), createResourceChangedEvent('supplies', id)],
  }
}
