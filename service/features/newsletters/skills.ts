import { answerFromRecords } from '../../assistant/lookUp.ts'
import { parseUserRequest } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import { describeEntry } from '../../assistant/answerAboutEntries.ts'
import { NEWSLETTERS } from './topics.ts'

const skills: Skill[] = [
  {
    // The app sends this request if the user chooses a Mailchimp template for a new newsletter.
    pattern: /^use the mailchimp template .+? as the starting point for (a newsletter\b.*)$/is,
    answer: (turn, draft = '') => answerFromRecords(turn, `Create ${draft}`),
  },
  {
    // Matches the ideas that the Newsletters panel suggests.
    pattern: /^(a monthly tip for .+|news about our .+|a reminder before .+)$/i,
    answer: (turn, subject = '') =>
      NEWSLETTERS.make?.(turn, subject, parseUserRequest(subject)) ?? null,
  },
  {
    example: 'How did our last newsletter do?',
    pattern: /^how did (?:our|my|the) last (?:mailchimp )?(?:campaign|newsletter|issue) do$/i,
    answer(turn) {
      const last = NEWSLETTERS.entries(turn.world).find(({ is = [] }) => is.includes('sent'))
      return last
        ? describeEntry(turn, NEWSLETTERS, last)
        : { text: 'No newsletters have been sent yet.' }
    },
  },
]
export default skills
