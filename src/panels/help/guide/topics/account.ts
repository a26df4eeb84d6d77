import type { HelpGuideTopic } from '../catalog.ts'
import { parseGuideCommands } from './parseGuideCommands.ts'

export const account: readonly HelpGuideTopic[] = [
  {
    id: 'promptlibrary',
    title: 'Prompt Library',
    icon: 'lightbulb',
    intro:
      'Requests that work, sorted by tool and by task. Run one as it is, or change it first: a good way to find out what Quorvin can do for you.',
    subsections: [
      {
        heading: 'Use a prompt',
        icon: 'play',
        steps: [
          'Press “+” next to the message field and choose “Prompt Library”.',
          'Search, or pick a group.',
          'Press “Run now”, or “Edit first” to fill in names and dates.',
        ],
      },
    ],
    notes: { lines: ['Prompts for connected services appear once the service is connected.'] },
  },
  {
    id: 'customizetools',
    title: 'Customize Tools',
    icon: 'gear',
    intro:
      'Show the tools you use and hide the rest. A short menu is faster to use, and hiding a tool doesn’t delete any of its records.',
    subsections: [
      {
        heading: 'Change your menu',
        icon: 'list',
        steps: [
          'Open the tools menu and press the sliders next to a heading, or “Customize Tools”.',
          'Check the tools you want to see.',
          'Save.',
        ],
      },
      {
        heading: 'For the whole company',
        icon: 'building',
        description:
          'Administrators also decide which tools the account offers at all, and can set the menu of a single person in the User Manager.',
      },
    ],
  },
  {
    id: 'multitenant',
    title: 'Multi-Tenant Architecture',
    icon: 'lock',
    intro:
      'Every company that uses Quorvin has an account of its own. Its records, files, memories and connections are separate from everyone else’s.',
    subsections: [
      {
        heading: 'Who sees what',
        icon: 'user',
        description:
          'Within an account, roles decide: clients see what’s shared with them, staff see the tools and records of their work, and administrators manage people and settings. Your private conversations are yours alone.',
      },
    ],
    notes: { lines: ['Someone who works for two companies signs in to each account separately.'] },
  },
  {
    id: 'accountsettings',
    title: 'Account Settings',
    icon: 'gear',
    intro:
      'System Settings apply to everyone in the account: the persona, the knowledge focus, the look, and what clients can use.',
    subsections: [
      {
        heading: 'Make it yours',
        icon: 'star',
        steps: [
          'Open System Settings in the tools menu; owners find it there.',
          'Choose a persona and your line of business.',
          'Add your logo, and pick a theme under Appearance.',
        ],
      },
      {
        heading: 'Bring old chats along',
        icon: 'inbox',
        description:
          'Under “Import Chats”, upload an export from another assistant. Its conversations then appear in your own list, and you can search them like any others.',
      },
    ],
  },
  {
    id: 'profile',
    title: 'Your Profile',
    icon: 'user',
    intro:
      'Write it here once, and you won’t have to explain it again: who you are, what you do, and how you like to be spoken to.',
    subsections: [
      {
        heading: 'Fill it in',
        icon: 'pencil',
        steps: [
          'Open My Profile in the tools menu.',
          'Enter your name, your time zone and a few words about your work.',
          'Choose how long and how formal answers should be.',
        ],
      },
      {
        heading: 'Ask about it',
        icon: 'chat',
        commands: parseGuideCommands('What do you know about me?', 'Change my time zone to [zone]'),
      },
    ],
    notes: { lines: ['Mailboxes, calendars, news and privacy have their own tabs there.'] },
  },
  {
    id: 'bugs',
    title: 'Reporting Bugs & Feedback',
    icon: 'bug',
    intro:
      'Something doesn’t work, or could work better? Report it in a few words. Administrators can follow up on it in Bug Reports.',
    subsections: [
      {
        heading: 'Report a bug',
        icon: 'flag',
        steps: [
          'Open “Report a Bug” in the tools menu.',
          'Say what you did, what you expected and what happened instead, and send.',
        ],
      },
      {
        heading: 'Say it in the chat',
        icon: 'chat',
        commands: parseGuideCommands(
          'Report a bug: [what happened]',
          'I have an idea for Quorvin: [idea]',
        ),
      },
    ],
    notes: { lines: ['Use the thumbs below an answer to tell us whether it helped.'] },
  },
  {
    id: 'general',
    title: 'General Features',
    icon: 'info',
    intro:
      'A few things that work everywhere, whichever tool is open: searching, sharing, looking things up and getting help.',
    subsections: [
      {
        heading: 'Look things up',
        icon: 'globe',
        commands: parseGuideCommands(
          'Search the web for [topic]',
          'Research [topic] thoroughly',
          'How do I get to [address]?',
          'What is the weather in [town] on [date]?',
        ),
      },
      {
        heading: 'Pass things on',
        icon: 'send',
        description:
          'Below each answer you can copy it, share it or the whole conversation with colleagues, and add it to a project’s notes or a campaign.',
      },
      {
        heading: 'Get help',
        icon: 'info',
        commands: parseGuideCommands('help', 'What can you do?', 'How does [tool] work?'),
      },
    ],
    notes: {
      lines: ['Quorvin sees which tool is open next to the chat: ask “what does this mean?”.'],
    },
  },
]
