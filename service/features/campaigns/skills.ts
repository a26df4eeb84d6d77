import { changed, openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import campaigns from './campaigns.ts'
import results from './results.ts'

const skills: Skill[] = [
  {
    example: 'Mark Storm season as active',
    hears:
      /^(?:mark|set|move) (?:the campaign )?(.+?) (?:as|to) (planning|ready|active|paused|completed)$/i,
    answer(turn, wanted = '', status = '') {
      const { table, change } = turn.world.use(campaigns)
      const found = table.all().find(({ name }) => name.toLowerCase() === wanted.toLowerCase())
      if (!found) return null
      change(found.id, { overall_status: status.toLowerCase() })
      return {
        steps: ['Changing the plan…'],
        text: `“${found.name}” is marked ${status.toLowerCase()} in your plan. That changes no ads: start, pause or stop them where they run.`,
        events: [openPanel(turn, 'campaigns'), changed('campaigns', found.id)],
      }
    },
  },
  {
    hears:
      /^(?:for campaign #\d+, |analyze (?:the performance data for )?my |review the saved performance for campaign #\d+, )"(.+?)"/i,
    answer({ world }, wanted = '') {
      const found = world
        .use(campaigns)
        .table.all()
        .find(({ name }) => name === wanted)
      if (!found) return null
      const rows = world.use(results).rowsOf(found.id)
      const spent = world.use(results).spentOn(found.id)
      const latest = rows[0]?.date_to
      return {
        steps: ['Reading the campaign…', 'Looking at its reports…'],
        text: latest
          ? `“${found.name}” has cost $${spent.toFixed(2)} so far, by reports up to ${latest}. Your goal is “${found.objective ?? 'not written down yet'}”. Look first at the channel where a result costs most, and change one thing at a time.`
          : `“${found.name}” has no reports yet. ${found.objective ? 'Bring in the first one once the ads have run for a week.' : 'What should people do after they have seen it?'}`,
      }
    },
  },
]
export default skills
