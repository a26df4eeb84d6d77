import emailTriage from './reviews.ts'
import type { Skill } from '../../assistant/skills.ts'

const skills: Skill[] = [
  {
    example: 'Check my email',
    hears:
      /^(?:check|review|read|go through|run a full)\b.*\b(?:e-?mails?|inbox|mail|email triage review)\b/i,
    answer({ world, threadId, navigationToken }) {
      const { uuid, mailbox } = world.use(emailTriage).start(threadId)
      return {
        steps: ['Opening your inbox…'],
        text: `I am going through the newest unread messages of ${mailbox.label}. The result comes into this conversation.`,
        events: [
          {
            type: 'workspace_open',
            thread_id: threadId,
            panel: 'email_inbox',
            run_uuid: uuid,
            navigation_token: navigationToken,
          },
        ],
      }
    },
  },
]
export default skills
