import type { HelpGuideTopic } from '../catalog.ts'
import { parseGuideCommands } from './parseGuideCommands.ts'

export const integrations: readonly HelpGuideTopic[] = [
  {
    id: 'zoho-people',
    title: 'Zoho People · HR',
    icon: 'user',
    intro:
      'See who’s out, check leave balances, and review pending requests, all without opening another app. If you’re an approver, you can approve requests here, too.',
    subsections: [
      {
        heading: 'Ask about your team',
        icon: 'eye',
        commands: parseGuideCommands(
          'Who’s off this week?',
          'How many vacation days do I have left?',
          'Which time-off requests are pending?',
        ),
      },
      {
        heading: 'Requests',
        icon: 'check',
        commands: parseGuideCommands(
          'Request time off from [date] to [date]',
          'Approve [Name]’s time-off request',
        ),
        description: 'You’ll review and confirm each request or decision before anything is sent.',
      },
    ],
    notes: { lines: ['What you see depends on your permissions in Zoho People.'] },
  },
  {
    id: 'drive',
    title: 'Google Drive',
    icon: 'folder',
    intro:
      'Search the contents of your documents, read them in chat, and save finished work alongside your other files.',
    subsections: [
      {
        heading: 'Find and read',
        icon: 'search',
        commands: parseGuideCommands(
          'Find the [document] in my Drive',
          'Summarize the latest file in [folder]',
          'What do our Drive files say about [topic]?',
        ),
      },
      {
        heading: 'Connect your Drive',
        icon: 'link',
        steps: [
          'Go to Integration Setup → Google Drive.',
          'Sign in and choose which folders Quorvin can access.',
        ],
      },
    ],
    notes: {
      lines: [
        'If Quorvin doesn’t have access to a file, you can grant it from the file’s link in chat.',
      ],
    },
  },
  {
    id: 'jira',
    title: 'Jira',
    icon: 'ticket',
    intro:
      'Search and read project issues, see what’s assigned to you, and add comments or new issues without leaving the conversation.',
    subsections: [
      {
        heading: 'Look up issues',
        icon: 'search',
        commands: parseGuideCommands(
          'Show my open Jira issues',
          'What’s the status of [issue]?',
          'Which issues are due this week in [project]?',
        ),
      },
      {
        heading: 'Update Jira',
        icon: 'pencil',
        commands: parseGuideCommands(
          'Create an issue in [project]: [title]',
          'Comment on [issue]: [text]',
        ),
      },
    ],
    notes: { lines: ['An administrator decides which projects each person can see here.'] },
  },
  {
    id: 'github',
    title: 'GitHub',
    icon: 'code',
    intro:
      'Ask about repositories, issues, and pull requests in plain English. Quorvin reads what your connection allows and explains it clearly, even if you don’t write code.',
    subsections: [
      {
        heading: 'Stay informed',
        icon: 'eye',
        commands: parseGuideCommands(
          'What changed in [repository] this week?',
          'Which pull requests wait for a review?',
          'Explain pull request [number]',
        ),
      },
      {
        heading: 'Manage issues',
        icon: 'pencil',
        commands: parseGuideCommands(
          'Open an issue in [repository]: [title]',
          'Summarize issue [number]',
        ),
      },
    ],
  },
  {
    id: 'zoho',
    title: 'Zoho CRM',
    icon: 'database',
    intro:
      'Look up customers in chat: who they are, which deals are open, and what you last agreed on. You’ll review any changes before they’re saved.',
    subsections: [
      {
        heading: 'Find records',
        icon: 'search',
        commands: parseGuideCommands(
          'Find [Name] in the CRM',
          'Which deals are closing this month?',
          'Show contacts without a phone number',
        ),
      },
      {
        heading: 'Update records',
        icon: 'pencil',
        commands: parseGuideCommands(
          'Add a note to the [deal] deal: [note]',
          'Move [deal] to the next stage',
        ),
      },
    ],
  },
  {
    id: 'stripe',
    title: 'Stripe',
    icon: 'dollar',
    intro:
      'See payments, refunds, and payouts, and find out in seconds whether a customer has paid. Quorvin can only view this information. To move money, use Stripe.',
    subsections: [
      {
        heading: 'Ask about payments',
        icon: 'search',
        commands: parseGuideCommands(
          'Has [Name] paid?',
          'Show this week’s payments',
          'When will my next payout arrive?',
          'Which payments failed?',
        ),
      },
    ],
    notes: {
      lines: [
        'Payments can also be added to the Expense Tracker once you approve them. Turn this on in the connection’s settings.',
      ],
    },
  },
  {
    id: 'financedesk',
    title: 'Finance Desk',
    icon: 'briefcase',
    intro:
      'See updates and approvals from your accounting and payment services in one list. A quick look each morning is all you need.',
    subsections: [
      {
        heading: 'What needs attention',
        icon: 'bell',
        commands: parseGuideCommands(
          'Which invoices are overdue?',
          'What needs my approval?',
          'Write [Name] a reminder about the unpaid invoice',
        ),
      },
      {
        heading: 'Decide',
        icon: 'check',
        steps: [
          'Open Finance Desk from the tools menu.',
          'Check an item’s details to see where it came from.',
          'Review it in chat or mark it as resolved.',
        ],
      },
    ],
    notes: {
      lines: ['Finance Desk is only available to people with access to your company’s finances.'],
    },
  },
  {
    id: 'commercedesk',
    title: 'Commerce Desk',
    icon: 'shopping',
    intro:
      'See orders, inventory, customers, and payouts from your online store. Connect it once with your store credentials, then ask about it in chat.',
    subsections: [
      {
        heading: 'Ask about the store',
        icon: 'search',
        commands: parseGuideCommands(
          'What did we sell this week?',
          'Where’s [Name]’s order?',
          'Which products are running low?',
        ),
      },
      {
        heading: 'Connect a store',
        icon: 'link',
        steps: [
          'Open Commerce Desk and choose your store’s platform.',
          'Follow the steps on the connection card.',
          'Enter your store credentials and choose “Save connection.”',
        ],
      },
    ],
  },
  {
    id: 'mailchimp',
    title: 'Newsletters & Mailchimp',
    icon: 'mail',
    intro:
      'Quorvin drafts newsletters for you to review and approve. The email service you connect sends them to your audience.',
    subsections: [
      {
        heading: 'Write an issue',
        icon: 'pencil',
        commands: parseGuideCommands(
          'Write a newsletter about [topic]',
          'Make the subject line more personal',
          'Use our flyer’s design',
        ),
      },
      {
        heading: 'Send on a schedule',
        icon: 'clock',
        commands: parseGuideCommands('Send a newsletter every month', 'What topics are coming up?'),
        description:
          'Set a schedule to get topic suggestions and have each issue drafted on time. You approve each one before it goes out, unless you turn on automatic sending.',
      },
      {
        heading: 'See how it performed',
        icon: 'graph',
        commands: parseGuideCommands(
          'How many people opened our last newsletter?',
          'Which link got the most clicks?',
        ),
      },
    ],
    notes: {
      lines: ['Your email service manages your audiences and unsubscribes.'],
    },
  },
  {
    id: 'wordpress',
    title: 'Website Manager',
    icon: 'globe',
    intro:
      'Manage pages, posts, and events on your WordPress sites and any sites hosted here. You can always see what’s live and what’s still a draft.',
    subsections: [
      {
        heading: 'Edit your website',
        icon: 'pencil',
        commands: parseGuideCommands(
          'Add our new business hours to the website',
          'Add an event: [event] on [date]',
          'What’s scheduled on our website?',
        ),
      },
      {
        heading: 'Run your blog',
        icon: 'document',
        commands: parseGuideCommands(
          'Plan four posts for [month]',
          'Write a blog post about [topic]',
          'Show my scheduled posts',
        ),
      },
      {
        heading: 'Connect a WordPress site',
        icon: 'link',
        steps: [
          'In your WordPress admin, open your profile and create an application password.',
          'Go to Website Manager → Add WordPress Site.',
          'Enter the site address, your username, and the application password.',
          'Test the connection and save.',
        ],
      },
    ],
    notes: { lines: ['Enter the application password only in the form, never in chat.'] },
  },
  {
    id: 'settings',
    title: 'Integrations: Connections and Availability',
    icon: 'link',
    intro:
      'Integration Setup shows every service you can connect, what each connection allows, and whether it’s working. Some connections are just for you, while others are for the whole company.',
    subsections: [
      {
        heading: 'Connect a service',
        icon: 'plus',
        steps: [
          'Open Integration Setup from the tools menu.',
          'Find the service under “Add Integrations” to see what Quorvin can do with it.',
          'Choose “Connect” and sign in to the service, or enter your credentials.',
        ],
      },
      {
        heading: 'Fix a connection',
        icon: 'info',
        description:
          'The service’s card tells you when you need to sign in again. Reconnecting keeps your settings. Disconnecting removes access right away but doesn’t delete anything in the service.',
      },
      {
        heading: 'See what’s connected',
        icon: 'search',
        commands: parseGuideCommands('Which services are connected?', 'Is [service] working?'),
      },
    ],
    notes: {
      lines: [
        'The services you see depend on your role and what the account owner has turned on.',
        'Use “Customize Tools” to add a connected service’s panel, if it has one, to the tools menu.',
      ],
    },
  },
]
