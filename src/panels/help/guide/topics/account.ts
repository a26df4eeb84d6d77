import type { HelpGuideTopic } from '../catalog.ts'
import { parseGuideCommands } from './parseGuideCommands.ts'

export const account: readonly HelpGuideTopic[] = [
  {
    id: 'promptlibrary',
    title: 'Prompt Library',
    icon: 'lightbulb',
    intro:
      'Ready-to-use prompts, organized by tool and task. Some run right away, and others let you add your own details first. They’re a good way to see what Quorvin can do for you.',
    subsections: [
      {
        heading: 'Use a prompt',
        icon: 'play',
        steps: [
          'Choose “Prompt Library” from the “+” menu next to the message field.',
          'Search, or choose a group.',
          'Select a prompt. “Run now” sends it right away, and “Edit first” lets you fill in names and dates.',
        ],
      },
    ],
    notes: { lines: ['Connect a service to see prompts for it.'] },
  },
  {
    id: 'customizetools',
    title: 'Customize Tools',
    icon: 'gear',
    intro:
      'Show the tools you use and hide the rest. A shorter menu is faster to use, and hiding a tool doesn’t delete any of its data.',
    subsections: [
      {
        heading: 'Change your menu',
        icon: 'list',
        steps: [
          'In the tools menu, select “Customize Tools” or the gear icon next to a heading.',
          'Select the tools you want to see.',
          'Save.',
        ],
      },
      {
        heading: 'For each person',
        icon: 'building',
        description:
          'The account owner decides which optional tools each person can show in their menu. Open the person in User Manager to choose them under “Tool Menu.”',
      },
    ],
  },
  {
    id: 'multitenant',
    title: 'Multi-Tenant Architecture',
    icon: 'lock',
    intro:
      'Every company has its own Quorvin account. Its records, files, memories, and connections are separate from everyone else’s.',
    subsections: [
      {
        heading: 'Who sees what',
        icon: 'user',
        description:
          'Access depends on your role. Clients see what’s shared with them, staff see the tools and records they work with, and administrators manage people and settings. Your private conversations are yours alone.',
      },
    ],
    notes: { lines: ['If you work for two companies, you sign in to each account separately.'] },
  },
  {
    id: 'accountsettings',
    title: 'Account Settings',
    icon: 'gear',
    intro:
      'System Settings apply to everyone in the account. They cover the persona, knowledge focus, appearance, and what clients can use.',
    subsections: [
      {
        heading: 'Make it yours',
        icon: 'star',
        steps: [
          'Open System Settings from the tools menu. Only owners can see it.',
          'Choose a persona and your industry.',
          'Add your logo and choose a theme under Appearance.',
        ],
      },
      {
        heading: 'Import old chats',
        icon: 'inbox',
        description:
          'Under “Import Chats,” upload an export from another AI assistant. Its conversations will appear in your list, and you can search them like any others.',
      },
    ],
  },
  {
    id: 'profile',
    title: 'Your Profile',
    icon: 'user',
    intro:
      'Tell Quorvin who you are, what you do, and how you like it to respond. You won’t have to explain it again.',
    subsections: [
      {
        heading: 'Fill it in',
        icon: 'pencil',
        steps: [
          'Open My Profile from the tools menu.',
          'Enter your name, time zone, and a little about your work.',
          'Choose how long and how technical responses should be.',
        ],
      },
      {
        heading: 'Ask about it',
        icon: 'chat',
        commands: parseGuideCommands('What do you know about me?', 'Change my time zone to [zone]'),
      },
    ],
    notes: { lines: ['Email, calendar, news, and privacy settings are on separate tabs.'] },
  },
  {
    id: 'bugs',
    title: 'Reporting Bugs & Feedback',
    icon: 'bug',
    intro:
      'Found a bug, or something that could work better? Report it in a few words. Administrators can follow up in Bug Reports.',
    subsections: [
      {
        heading: 'Report a bug',
        icon: 'flag',
        steps: [
          'Open “Report a Bug” from the tools menu.',
          'Describe what you did, what you expected, and what happened instead, then send it.',
        ],
      },
      {
        heading: 'Report it in chat',
        icon: 'chat',
        commands: parseGuideCommands(
          'Report a bug: [what happened]',
          'I have an idea for Quorvin: [idea]',
        ),
      },
    ],
    notes: { lines: ['Select thumbs up or thumbs down below a response to tell us if it helped.'] },
  },
  {
    id: 'general',
    title: 'General Features',
    icon: 'info',
    intro:
      'Things you can do no matter which tool is open: search, share, look things up, and get help.',
    subsections: [
      {
        heading: 'Look things up',
        icon: 'globe',
        commands: parseGuideCommands(
          'Search the web for [topic]',
          'Research [topic] thoroughly',
          'How do I get to [address]?',
          'What’s the weather in [town] on [date]?',
        ),
      },
      {
        heading: 'Share and save',
        icon: 'send',
        description:
          'Use the buttons below a response to copy it, add it to a project’s notes or a campaign, or share it or the whole conversation with teammates.',
      },
      {
        heading: 'Get help',
        icon: 'info',
        commands: parseGuideCommands('help', 'What can you do?', 'How does [tool] work?'),
      },
    ],
    notes: {
      lines: [
        'Quorvin can see which tool is open next to the chat, so you can ask, “What does this mean?”',
      ],
    },
  },
]
