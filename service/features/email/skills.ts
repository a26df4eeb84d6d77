import type { Skill } from '../../assistant/skills.ts'
import profile from '../settings/profile.ts'
import emailTriage from './reviews.ts'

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
  {
    example: 'Monitor my emails for 3 hours',
    hears: /^(?:monitor|answer|watch) my e?mails?(?: for (\d+) hours?)?$/i,
    answer({ world }, hours = '4') {
      world.use(profile).answerMail(Number(hours) * 60, 'In a meeting')
      return {
        steps: ['Switching on your Email Assistant…'],
        text: `I answer your mail for the next ${hours} hours, and copy you on every answer.`,
      }
    },
  },
]
export default skills
