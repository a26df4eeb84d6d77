import type { HelpGuideTopic } from '../catalog.ts'
import { parseGuideCommands } from './parseGuideCommands.ts'

export const communication: readonly HelpGuideTopic[] = [
  {
    id: 'inbox',
    title: 'Quorvin Checks Your Email Inbox',
    icon: 'inbox',
    intro:
      'Connect a mailbox, and Quorvin keeps an eye on it: it tells you what needs an answer, finds old messages by what they say, and keeps its findings as a report you can ask about later.',
    subsections: [
      {
        heading: 'Check your mail',
        icon: 'search',
        commands: parseGuideCommands(
          'Check my email',
          'What needs an answer today?',
          'Any news from [Name]?',
          'Check the office inbox for invoices — a mailbox by its name',
        ),
      },
      {
        heading: 'Find a message',
        icon: 'eye',
        commands: parseGuideCommands(
          'Find the email about [topic]',
          'What did [Name] write about the price?',
          'Show unread messages from last week',
          'Find the attachment that [Name] sent in [month]',
        ),
      },
      {
        heading: 'Answer and sort',
        icon: 'reply',
        commands: parseGuideCommands(
          'Draft a reply to [Name]',
          'Answer that we can come on [date]',
          'Archive the newsletters in this report',
        ),
        description:
          'Replies are drafts until you send them. Sorting, archiving and deleting happen only after you say yes, and the report shows what was done.',
      },
      {
        heading: 'Work through a report',
        icon: 'list',
        steps: [
          'Open Email Inbox in the tools menu. If it isn’t there, turn it on under “Customize Tools”.',
          'Choose an account and press “Check Mail”.',
          'Read the findings, the most urgent first.',
          'Open a message to answer it, turn it into a task or leave it for later.',
        ],
      },
    ],
    notes: {
      lines: [
        'Connect mailboxes under My Profile → Communications → Email & Calendar Accounts.',
        'Google, Microsoft and any IMAP mailbox will work.',
        'You can connect several mailboxes at the same time, each with its own name.',
        'A check reads a limited number of the newest unread messages.',
        'Advanced options apply only to that one check.',
        'A topic or description takes longer, since the messages themselves have to be read.',
        'Reports stay until you delete them; questions in the chat are answered from the latest one.',
        'Quorvin reads only the folders you’ve allowed.',
        'Messages it reads stay unread in your mailbox, unless you choose otherwise.',
        'Attachments are read when a question needs them.',
        'Senders you mark as important come first in every report.',
        'Say “only from customers” or “no advertising” to narrow a check.',
        'You can write dates the way you say them: “since Monday”, “in March”.',
        'If a mailbox asks for a new sign-in, its card in My Profile says so.',
        'Disconnecting removes access right away; reports stay until you delete them.',
        'Your colleagues can’t see your mailboxes or your reports.',
        'A routine can check your mail every morning and tell you only what matters.',
      ],
    },
  },
  {
    id: 'email',
    title: 'Quorvin Sends Emails For You',
    icon: 'send',
    intro:
      'Say who you want to write to and what it’s about. Quorvin drafts the message in your style, takes names and addresses from your contacts, and sends it once you agree.',
    subsections: [
      {
        heading: 'Write and send',
        icon: 'mail',
        commands: parseGuideCommands(
          'Email [Name] that the estimate is ready',
          'Write to [Name] and ask for a date next week',
          'Send [Name] the file from this chat',
          'Write to all contacts at [Company] about our holidays',
        ),
      },
      {
        heading: 'Change a draft',
        icon: 'pencil',
        commands: parseGuideCommands(
          'Make it shorter',
          'Friendlier, and without the last paragraph',
          'Add that we give a discount of [number] percent',
          'Write it in Spanish',
        ),
      },
      {
        heading: 'Send it later',
        icon: 'clock',
        commands: parseGuideCommands(
          'Send it tomorrow at eight',
          'Remind me if [Name] has not answered by [date]',
        ),
        examples: [
          '"Write to Joan Milton that we start on Monday if the weather holds"',
          '"Thank Dana for the photos and ask for one of the chimney"',
        ],
      },
    ],
    notes: {
      lines: [
        'You always see the message before it goes out.',
        'Choose under My Profile → Communications which address your messages are sent from.',
        'Quorvin learns your signature and your writing style from messages you’ve sent.',
      ],
    },
  },
  {
    id: 'texting',
    title: 'Text Messages (SMS): Currently Suspended',
    icon: 'phone',
    intro:
      'Text messaging is turned off right now. In the meantime, you can reach people by email, team message and phone app notification.',
    subsections: [
      {
        heading: 'What to use instead',
        icon: 'info',
        description:
          'Ask Quorvin to send an email, or to message a colleague in your team chat. Reminders reach you by email and as phone app notifications. Phone numbers you’ve saved stay in your contacts.',
      },
    ],
  },
  {
    id: 'slack',
    title: 'Slack Integration',
    icon: 'chat',
    intro:
      'With your Slack workspace connected, Quorvin reads the channels you allow, finds what was agreed there, and posts a message when you ask for it.',
    subsections: [
      {
        heading: 'Read along',
        icon: 'eye',
        commands: parseGuideCommands(
          'What is new in [channel]?',
          'What did we decide in Slack about [topic]?',
          'Who mentioned me today?',
        ),
      },
      {
        heading: 'Post a message',
        icon: 'send',
        commands: parseGuideCommands(
          'Post in [channel] that the delivery has arrived',
          'Tell [Name] on Slack that I am ten minutes late',
        ),
      },
      {
        heading: 'Connect Slack',
        icon: 'link',
        steps: [
          'Open Integration Setup → Slack and press “Connect”.',
          'Sign in to your workspace and allow the access.',
          'Choose the channels Quorvin can read.',
        ],
      },
    ],
    notes: {
      heading: 'Tips',
      lines: [
        'Invite Quorvin to a private channel before you ask about it.',
        'Name the channel if the same topic comes up in several.',
      ],
    },
  },
  {
    id: 'messaging',
    title: 'Team Messenger (In-App Chat)',
    icon: 'reply',
    intro:
      'Share a conversation with colleagues and write in it together. Quorvin answers when someone asks it, and stays quiet while you talk among yourselves.',
    subsections: [
      {
        heading: 'Talk in a shared chat',
        icon: 'user',
        steps: [
          'Open the conversation’s menu and choose “Share this thread”.',
          'Pick the people who should see it.',
          'Type “@” and a name to mention someone, or “@Quorvin” to get an answer.',
        ],
      },
      {
        heading: 'Let Quorvin pass it on',
        icon: 'megaphone',
        commands: parseGuideCommands(
          'Tell [Name] that the keys are in the van',
          'Ask the team who is free on [date]',
        ),
      },
    ],
    notes: {
      lines: ['Anyone you invite can read the conversation from the beginning.'],
    },
  },
]
