import type { Turn } from '../../assistant/answer.ts'
import { createOpenPanelEvent } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalize, containsWords } from '../../assistant/words.ts'
import integrations from '../integrations/integrations.ts'
import { proposeIntegrationAction } from './topics.ts'
import workspaces from './workspaces.ts'

const skills: Skill[] = [
  {
    pattern: /^explain the procore sample panel\b/i,
    answer: (turn) => ({
      text: `The panel shows an invented project, so that you can try it before Procore is connected.

- The tabs lead to its RFIs, submittals, punch list, drawings, daily logs and documents.
- The search finds names, numbers and people, and “Due soon” leaves what is late or due within a day.
- Click a row to see all its details.

Your own projects take its place once you connect Procore under Integrations. Then you can add RFIs, punch items and daily logs here, too.`,
      events: [createOpenPanelEvent(turn, 'procore_workspace')],
    }),
  },
  {
    example: 'Post in #jobs that the delivery has arrived',
    pattern:
      /^(?:post|write|say) (?:in|to) (?:the )?(?:slack )?(?:channel )?#?(.+?)(?: on slack)? that (.+)$/i,
    answer: (turn, channel = '', text = '') => proposeSlackMessage(turn, channel, text),
  },
  {
    pattern:
      /^(?:post|write|say|send) (?:in|to) (?:the )?(?:slack )?(?:channel )?#([\w-]+)(?: on slack)?: ?(.+)$/i,
    answer: (turn, channel = '', text = '') => proposeSlackMessage(turn, channel, text),
  },
  {
    pattern: /^(?:tell|ask) (.+?) on slack (?:that )?(.+)$/i,
    answer: (turn, person = '', text = '') => proposeSlackMessage(turn, person, text),
  },
]
export default skills

function proposeSlackMessage(turn: Turn, recipient: string, message: string) {
  const text = capitalize(message)
  const { isConnected } = turn.world.use(integrations)
  if (!isConnected('slack')) return null
  const { source, findRecords } = turn.world.use(workspaces).getWorkspace('slack')
  const channels = findRecords('channels')
  const channel = channels.find(({ id }) => containsWords(recipient, id))
  if (!channel) {
    const names = channels.map(({ name }) => name).join(' and ')
    return {
      text: `I can’t find “${recipient}” in ${source.label ?? 'Slack'}. There are ${names}.`,
      events: [createOpenPanelEvent(turn, 'slack_workspace')],
    }
  }
  return proposeIntegrationAction(turn, 'slack', `This would go to ${channel.name}:\n\n> ${text}`, {
    action: 'send',
    scope: 'channels',
    arguments: { record_id: channel.id, message: text },
  })
}
