import { changed } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import reminders from './reminders.ts'

const skills: Skill[] = [
  {
    example: 'Remind me to call Milton Bakery',
    hears: /^(?:remind me|set a reminder(?: for me)?) (?:to |for |about )?(.+)$/i,
    answer({ world }, message = '') {
      const { id } = world.use(reminders).table.add({ message })
      return {
        steps: ['Setting a reminder…'],
        text: 'I will. Here on the local service, every reminder comes within half a minute.',
        events: [changed('reminders', id)],
      }
    },
  },
]
export default skills
