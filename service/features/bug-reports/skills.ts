import type { Answer, Turn } from '../../assistant/answer.ts'
import { createOpenPanelEvent } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'

const skills: Skill[] = [
  {
    example: 'Report a bug: a photo is turned after the upload',
    pattern: /^(?:report a bug|i have an idea for quorvin):? (.+)$/i,
    answer: buildBugReportFormAnswer,
  },
  {
    pattern: /^(.*\bwent wrong\b.*?)[.!]? help me report it$/i,
    answer: buildBugReportFormAnswer,
  },
]
export default skills

function buildBugReportFormAnswer(turn: Turn, description = ''): Answer {
  return {
    text: 'I’ve opened a report with your description. Add what you expected to happen, then send it.',
    events: [{ ...createOpenPanelEvent(turn, 'report_bug'), description }],
  }
}
