import { changed, openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import leadTracker from './leads.ts'

const skills: Skill[] = [
  {
    example: 'Add a lead: Garden shed roof',
    hears: /^(?:add|create|make|new)(?: an?| another)?(?: new)? lead\b[:,]?(?: for)? (.+)$/i,
    answer(turn, title = '') {
      const { id } = turn.world.use(leadTracker).leads.add({ title })
      return {
        steps: ['Adding a lead…'],
        text: `“${title}” is in your Lead Tracker.`,
        events: [openPanel(turn, 'lead_tracker'), changed('lead_tracker', id)],
      }
    },
  },
]
export default skills
