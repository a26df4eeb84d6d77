/*
 * Lets the assistant list the workflows and turn one on or off from a chat sentence. Changes go
 * through `setWorkflowActive`, so the administrator and recipient checks of the Workflows panel
 * apply here too.
 */
import { createResourceChangedEvent } from '../../assistant/events.ts'
import type { Topic } from '../../assistant/topics.ts'
import workflows from './workflows.ts'

export const topics: readonly Topic[] = [
  {
    called: 'workflows',
    pattern: /\bworkflows?\b/i,
    states: ['active', 'off'],
    panel: 'workflows',
    example: 'Which workflows are active?',
    // `logs[0]` is taken as the latest run, and a workflow without runs gets no date or subject.
    // Only a failed latest run fills `needs`.
    entries: (world) =>
      world
        .use(workflows)
        .all()
        .map(({ id, name, description, is_active, logs }) => ({
          id,
          title: name,
          is: [is_active ? 'active' : 'off'],
          changed: logs[0] && `${logs[0].started_at.replace(' ', 'T')}Z`,
          needs: logs[0]?.status === 'failed' ? logs[0].error_message : null,
          facts: { Latest: logs[0]?.subject },
          text: description,
        })),
    acts: [
      {
        pattern: /\b(?:turn|switch) (?:it )?(?:on|off)\b|\b(?:activate|pause)\b/i,
        answer({ world }, { id }, { sentence }) {
          // The word “on” or “activate” means on; other sentences that match the pattern, such as
          // “pause it”, mean off.
          const isOn = /\b(?:on|activate)\b/i.test(sentence)
          const { name } = world.use(workflows).setWorkflowActive(id, isOn)
          return {
            text: `“${name}” is ${isOn ? 'on' : 'off'} now.`,
            events: [createResourceChangedEvent('workflows', Number(id))],
          }
        },
      },
    ],
  },
]
