import { drawPicture } from '../../assistant/demos.ts'
import type { Skill } from '../../assistant/skills.ts'
import { WEB_SOURCES } from './sample.ts'

const skills: Skill[] = [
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
