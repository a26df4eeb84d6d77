import reminders from './reminders.ts'
import { WEB_SOURCES } from '../chat/sample.ts'
import { drawPicture } from '../../assistant/demos.ts'
import { changed } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'

/** What the buttons around the composer begin for the user. */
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
  {
    example: 'Search the web for slate prices',
    hears: /^search the web for:? (.+)$/i,
    answer: (_turn, topic = '') => ({
      steps: ['Searching the web…', 'Reviewing the most relevant results…'],
      text: `The local service can't reach the web. An answer about “${topic}” would name its sources, as this one does.`,
      meta: { sources: WEB_SOURCES, web_search_used: true },
      stored: { sources: WEB_SOURCES },
    }),
  },
  {
    example: 'Generate an image of a roof',
    hears: /^(?:generate|create|draw|make) an? (?:image|picture|drawing) of .+$/i,
    answer: drawPicture,
  },
]
export default skills
