import { openPanel } from '../../assistant/events.ts'
import { isAboutOutside } from '../../assistant/lookUp.ts'
import type { Skill } from '../../assistant/skills.ts'
import serviceRequests, { isClosed } from './requests.ts'

const DAY_MS = 86_400_000

const skills: Skill[] = [
  {
    example: 'Which requests have waited for more than a day?',
    hears: /\brequests\b.*\b(?:wait\w*|open|attention|old|day)\b/i,
    answer(turn) {
      if (isAboutOutside(turn.text)) return null
      const waiting = turn.world
        .use(serviceRequests)
        .all()
        .filter((request) => !isClosed(request) && !request.is_spam && !request.is_archived)
        .filter(({ created_at }) => Date.now() - Date.parse(created_at) > DAY_MS)
        .toSorted((a, b) => a.created_at.localeCompare(b.created_at))
      const lines = waiting.slice(0, 6).map(({ client_name, subject, created_at, priority }) => {
        const days = Math.floor((Date.now() - Date.parse(created_at)) / DAY_MS)
        const first = priority === 'urgent' ? ' **(urgent)**' : ''
        return `- ${client_name || 'Somebody'}: ${subject}, for ${days === 1 ? 'a day' : `${days} days`}${first}`
      })
      return {
        steps: ['Checking your service requests…'],
        text:
          waiting.length === 0
            ? 'Nobody has waited for more than a day.'
            : `${waiting.length} have waited for more than a day. The oldest:\n\n${lines.join('\n')}`,
        events: [openPanel(turn, 'service_requests')],
      }
    },
  },
]
export default skills
