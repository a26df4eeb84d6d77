import { changed, openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import expenses from './expenses.ts'
import { VANS } from './sample.ts'

const skills: Skill[] = [
  {
    example: 'I spent $84 on diesel',
    hears: /^i(?: have|'ve)?(?: just)? spent \$?([\d,]+(?:\.\d+)?)(?: dollars)? (?:on|for) (.+)$/i,
    answer(turn, amount = '', what = '') {
      const description = what.charAt(0).toUpperCase() + what.slice(1)
      const entry = turn.world.use(expenses).entries.add({
        amount: Number(amount.replaceAll(',', '')),
        description,
        category: /diesel|fuel|gas|petrol|van/i.test(what) ? VANS : 'Other',
        source: 'chat',
      })
      return {
        steps: ['Writing it down…'],
        text: `$${entry.amount.toFixed(2)} for “${description}” is among your expenses.`,
        events: [openPanel(turn, 'expenses'), changed('budget', entry.id)],
      }
    },
  },
]
export default skills
