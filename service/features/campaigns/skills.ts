/*
 * Two chat commands for campaigns, each a regular expression whose capture groups become the
 * arguments of its `answer`. Status commands end in `setCampaignStatus`, which finds the campaign
 * by name, stores the status and reports the change. The headline command stores nothing and only
 * returns a draft.
 */
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { createDraftAnswer } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalize } from '../../assistant/words.ts'
import campaigns from './campaigns.ts'
import { createAdHeadlines } from './pieces.ts'

const skills: Skill[] = [
  {
    example: 'Mark Storm season as active',
    pattern:
      /^(?:mark|set|move) (?:the campaign )?(.+?) (?:as|to) (planning|ready|active|paused|completed)$/i,
    answer: setCampaignStatus,
  },
  {
    pattern: /^pause (?:the campaign )?(.+)$/i,
    answer: (turn, campaignName) => setCampaignStatus(turn, campaignName, 'paused'),
  },
  {
    example: 'Write five headlines for our spring roof check',
    pattern: /^write (\w+) (?:short )?headlines (?:for|about) (?:an ad about )?(.+)$/i,
    answer(_turn, number = '', subject = '') {
      // The count is either 10 or 5: “ten” or “12” gives 10, while “five”, “7” or “three” gives 5.
      const count = /ten|\d{2}/i.test(number) ? 10 : 5
      // “our roof check for Harbor Street” is cut to “roof check” before `capitalize`. A “for”
      // before a lowercase word stays.
      const about = capitalize(
        subject.replace(/^(?:the|our|my) /i, '').replace(/ for \p{Lu}.*$/u, ''),
      )
      const lines = createAdHeadlines(about, count).map((line) => `- ${line}`)
      return createDraftAnswer('Here are a few headline ideas:', lines.join('\n'))
    },
  },
]
export default skills

function setCampaignStatus(turn: Turn, campaignName = '', status = ''): Answer | null {
  const { table, changeCampaign } = turn.world.use(campaigns)
  const campaign = table.all().find(({ name }) => name.toLowerCase() === campaignName.toLowerCase())
  // The name must match in full, ignoring case. Otherwise nothing is changed.
  if (!campaign) return null
  changeCampaign(campaign.id, { overall_status: status.toLowerCase() })
  return {
    steps: ['Changing the plan…'],
    text: `“${campaign.name}” is marked ${status.toLowerCase()} in Campaigns. This doesn’t change any ads. Start, pause, or stop them on the ad platform.`,
    events: [
      createOpenPanelEvent(turn, 'campaigns'),
      createResourceChangedEvent('campaigns', campaign.id),
    ],
  }
}
