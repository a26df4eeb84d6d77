import { changed, openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import contacts from './contacts.ts'

const skills: Skill[] = [
  {
    example: 'Add a contact: Ada Fenwick',
    hears: /^(?:add|create|make|new)(?: an?| another)?(?: new)? contact\b[:,]?(?: for)? (.+)$/i,
    answer(turn, words = '') {
      const email = /[^\s,]+@[^\s,]+/.exec(words)?.[0] ?? ''
      const phone = /[+(]?\d[\d ()-]{5,}\d/.exec(words)?.[0] ?? ''
      const name = words
        .replace(email, '')
        .replace(phone, '')
        .replaceAll(/[\s,]+/g, ' ')
        .trim()
      const [first_name = '', ...others] = name.split(' ')
      const person = { first_name, last_name: others.join(' '), email, phone }
      const { id } = turn.world.use(contacts).add(person)
      return {
        steps: ['Adding a contact…'],
        text: `${name || words} is in your contacts.`,
        events: [openPanel(turn, 'contacts'), changed('contacts', id)],
      }
    },
  },
]
export default skills
