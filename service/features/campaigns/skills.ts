import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import { drafted } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalized } from '../../assistant/words.ts'
import campaigns from './campaigns.ts'
import { headlinesFor } from './pieces.ts'

const skills: Skill[] = [
  {
    example: 'Mark Storm season as active',
    pattern:
      /^(?:mark|set|move) (?:the campaign )?(.+?) (?:as|to) (planning|ready|active|paused|completed)$/i,
    answer: mark,
  },
  {
    pattern: /^pause (?:the campaign )?(.+)$/i,
    answer: (turn, wanted) => mark(turn, wanted, 'paused'),
  },
  {
    example: 'Write five headlines for our spring roof check',
    pattern: /^write (\w+) (?:short )?headlines (?:for|about) (?:an ad about )?(.+)$/i,
    answer(_turn, number = '', subject = '') {
      const count = /ten|\d{2}/i.test(number) ? 10 : 5
      const about = capitalized(
        subject.replace(/^(?:the|our|my) /i, '').replace(/ for \p{Lu}.*$/u, ''),
      )
      const lines = headlinesFor(about, count).map((line) => `- ${line}`)
      return drafted('One of these could be the headline:', lines.join('\n'))
    },
  },
]
export default skills

function mark(turn: Turn, wanted = '', status = ''): Answer | null {
  const { table, change } = turn.world.use(campaigns)
  const found = table.all().find(({ name }) => name.toLowerCase() === wanted.toLowerCase())
  if (!found) return null
  change(found.id, { overall_status: status.toLowerCase() })
  return {
    steps: ['Changing the plan…'],
    text: `“${found.name}” is marked ${status.toLowerCase()} in your plan. That doesn’t change any ads: start, pause or stop them where they run.`,
    events: [openPanel(turn, 'campaigns'), changed('campaigns', found.id)],
  }
}
