import type { Answer, Turn } from '../../assistant/answer.ts'
import { openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'

const skills: Skill[] = [
  {
    example: 'Report a bug: a photo is turned after the upload',
    pattern: /^(?:report a bug|i have an idea for quorvin):? (.+)$/i,
    answer: openReport,
  },
  {
    pattern: /^(.*\bwent wrong\b.*?)[.!]? help me report it$/i,
    answer: openReport,
  },
]
export default skills

function openReport(turn: Turn, description = ''): Answer {
  return {
    text: 'The report is open, with your description filled in. Add what you expected instead, then send it.',
    events: [{ ...openPanel(turn, 'report_bug'), description }],
  }
}
