/*
 * Recognizes sentences that ask for a message in Slack or for an explanation of the Procore sample
 * panel, and answers them. The Slack patterns differ in wording only: each passes a recipient and
 * a text to `proposeSlackMessage`, which looks for the channel in the Slack workspace. Nothing is
 * posted at that point, because the answer comes from `proposeIntegrationAction`, which asks the
 * user for confirmation first.
 */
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
      text: `This panel shows a sample project, so you can try it before you connect Procore.

- Use the tabs to see its RFIs, submittals, punch list, drawings, daily logs, and documents.
- Search for names, numbers, or people. “Due soon” shows what’s overdue or due within a day.
- Click a row to see its details.

Connect Procore in Integrations to see your own projects. Then you can also add RFIs, punch items, and daily logs here.`,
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
    // With a colon instead of “that”, the “#” is required: “Post in #jobs: Rain at four” gives the
    // channel “jobs” and the text “Rain at four”.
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
  // Gives no answer of its own while Slack isn’t connected, and returns before the workspace is
  // read.
  if (!isConnected('slack')) return null
  const { source, findRecords } = turn.world.use(workspaces).getWorkspace('slack')
  const channels = findRecords('channels')
  // Searches for the id within the recipient, not the reverse, so “the jobs crew” can still lead
  // to the channel “jobs”. The first match wins.
  const channel = channels.find(({ id }) => containsWords(recipient, id))
  if (!channel) {
    const names = channels.map(({ name }) => name).join(' and ')
    return {
      text: `I couldn’t find “${recipient}” in ${source.label ?? 'Slack'}. You can post to ${names}.`,
      events: [createOpenPanelEvent(turn, 'slack_workspace')],
    }
  }
  return proposeIntegrationAction(
    turn,
    'slack',
    `Here’s the message for ${channel.name}:\n\n> ${text}`,
    {
      action: 'send',
      scope: 'channels',
      arguments: { record_id: channel.id, message: text },
    },
  )
}
