import { changed, openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import contacts from './contacts.ts'

const skills: Skill[] = [
  {
    example: 'Add a contact: Ada Fenwick',
    hears: /^(?:add|create|make|new)(?: an?| another)?(?: new)? contact\b[:,]?(?: for)? (.+)$/i,
    answer(turn, name = '') {
      const [first_name = '', ...others] = name.split(' ')
      const { id } = turn.world.use(contacts).add({ first_name, last_name: others.join(' ') })
      return {
        steps: ['Adding a contact…'],
        text: `${name} is in your contacts.`,
        events: [openPanel(turn, 'contacts'), changed('contacts', id)],
      }
    },
  },
]
export default skills
