import type { HelpGuideTopic } from '../catalog.ts'
import { parseGuideCommands } from './parseGuideCommands.ts'

export const productivity: readonly HelpGuideTopic[] = [
  {
    id: 'goals',
    title: 'Goals',
    icon: 'flag',
    intro:
      'Set a goal and decide how you’ll measure it. Quorvin records your progress, reminds you to check in, and tells you honestly whether you’re on track.',
    subsections: [
      {
        heading: 'Set a goal',
        icon: 'plus',
        commands: parseGuideCommands(
          'Create a goal: [goal]',
          'I want [number] new customers by [date]',
          'Set a goal to answer every request within a day',
        ),
      },
      {
        heading: 'Keep it up to date',
        icon: 'graph',
        commands: parseGuideCommands(
          'Update my customer goal to [number]',
          'How am I doing on my goals?',
          'What would help me reach [goal]?',
        ),
      },
      {
        heading: 'Connect your work',
        icon: 'link',
        description:
          'Choose a log in one of your plans as the source of a goal’s progress, and new entries there count automatically. You can also link tasks, reminders, and other tools that support the goal.',
      },
    ],
    notes: { lines: ['Get check-ins weekly, monthly, or only when you ask.'] },
  },
  {
    id: 'setup-progress',
    title: 'Tour & Getting Started',
    icon: 'play',
    intro:
      'Take a quick tour and set up the basics in a few minutes. After that, your start page lists useful next steps until you complete or dismiss them.',
    subsections: [],
    notes: {
      lines: [
        'To take the tour again, choose “Take the Tour” in the tools menu.',
        'Choose “Finish later” to pause the tour, then pick up where you left off, even on another device.',
        'Each step on the list takes you right where you need to go, or you can check it off yourself.',
      ],
    },
  },
  {
    id: 'leadtracker',
    title: 'Lead Tracker',
    icon: 'star',
    intro:
      'Keep track of potential customers: what they want, what the job might be worth, and what comes next. Every lead shows its latest activity, so no one slips through the cracks.',
    subsections: [
      {
        heading: 'Add and find leads',
        icon: 'plus',
        commands: parseGuideCommands(
          'Add a lead: [Name], [what they want]',
          'Show my open leads',
          'Which leads haven’t been called this week?',
          'Find leads in [town]',
        ),
      },
      {
        heading: 'Move them along',
        icon: 'check',
        commands: parseGuideCommands(
          'Move [Name] to “Quoted”',
          'Add a note to [Name]: [note]',
          'Mark the [Name] lead as won',
        ),
        examples: [
          '“Add a lead: Joan Milton, gutters for a bakery, about $4,000”',
          '“Write a friendly follow-up to everyone whose quote is more than two weeks old”',
        ],
      },
      {
        heading: 'Import leads from your CRM',
        icon: 'document',
        steps: [
          'Open Lead Tracker → CRM connections.',
          'Select the connections you want to import recent leads from.',
          'Save.',
        ],
      },
    ],
    notes: {
      lines: [
        'Website and phone inquiries can become leads automatically. An administrator can set this up in Workflows.',
        'When a lead becomes a customer, their conversations, files, and estimates stay with them.',
      ],
    },
  },
  {
    id: 'calendar',
    title: 'Calendar Management',
    icon: 'calendar',
    intro:
      'See all your calendars in one view. Ask Quorvin to find a free hour, move an appointment, or book one while you’re still on the phone.',
    subsections: [
      {
        heading: 'See what’s coming up',
        icon: 'eye',
        commands: parseGuideCommands(
          'What’s on my calendar today?',
          'When am I free on [day]?',
          'What does next week look like?',
        ),
      },
      {
        heading: 'Create and edit events',
        icon: 'plus',
        commands: parseGuideCommands(
          'Schedule a visit with [Name] on [date] at [time]',
          'Move my meeting with [Name] to [day]',
          'Cancel tomorrow’s site visit — Quorvin asks first',
          'Block Friday afternoon for paperwork',
        ),
      },
      {
        heading: 'Repeating events',
        icon: 'clock',
        commands: parseGuideCommands(
          'Add a crew meeting every Monday at 7 a.m.',
          'Skip the crew meeting on [date]',
        ),
        description:
          '“Edit series” changes every event in the series. When you cancel an event, you can cancel just that one or the whole series.',
      },
    ],
    notes: {
      lines: [
        'Connect your Google or Microsoft calendar in Integration Setup.',
        'To edit an event from a connected calendar, use that calendar’s app.',
      ],
    },
  },
  {
    id: 'dailytasks',
    title: 'Daily Tasks & To-Do Lists',
    icon: 'check',
    intro:
      'A short to-do list for today that Quorvin can see, too. Ask what to start with, or mention a new task and Quorvin will add it.',
    subsections: [
      {
        heading: 'Add tasks',
        icon: 'plus',
        commands: parseGuideCommands(
          'Add a task: [task]',
          'Add a high-priority task: [task]',
          'Add the open items from this chat to my list',
        ),
      },
      {
        heading: 'Get things done',
        icon: 'list',
        commands: parseGuideCommands(
          'What should I do first?',
          'Mark [task] as done',
          'Move my unfinished tasks to tomorrow',
        ),
      },
    ],
    notes: { lines: ['Drag tasks to change their order. On a touch screen, use the arrows.'] },
  },
  {
    id: 'reminders',
    title: 'Reminders',
    icon: 'bell',
    intro:
      'Set one-time or recurring reminders, even for the last day of every month. Get them by email, in the app, or on your phone.',
    subsections: [
      {
        heading: 'Set a reminder',
        icon: 'plus',
        commands: parseGuideCommands(
          'Remind me to [task] on [date]',
          'Remind me to send invoices every Friday at 4 p.m.',
          'Remind me in two hours to call [Name]',
        ),
      },
      {
        heading: 'Manage them',
        icon: 'list',
        commands: parseGuideCommands(
          'Show my reminders',
          'Move my [topic] reminder to [time]',
          'Delete my [topic] reminder',
        ),
      },
    ],
    notes: {
      lines: [
        'Chat uses the time zone set in My Profile. In Reminders, you can choose a different one.',
      ],
    },
  },
  {
    id: 'budgeting',
    title: 'Expense Tracker',
    icon: 'dollar',
    intro:
      'Add receipts by photo, by email, or by hand. They’re organized by category and project, and ready for your accountant at the end of the month.',
    subsections: [
      {
        heading: 'Add expenses',
        icon: 'plus',
        commands: parseGuideCommands(
          'I spent $[amount] on [item] today',
          'Add this receipt to the [project] job',
          'Log $[amount] in income from [Name]',
        ),
      },
      {
        heading: 'Track your spending',
        icon: 'graph',
        commands: parseGuideCommands(
          'What did we spend on fuel in [month]?',
          'Compare this month with last month',
          'Which receipts are missing?',
        ),
      },
      {
        heading: 'Scan a receipt',
        icon: 'image',
        steps: [
          'Choose “Upload receipt” in the Expense Tracker. In the mobile app, you can also choose “Scan Receipt” from the “+” menu next to the message field.',
          'Make sure the amount, date, and category are correct.',
          'Choose “Save to My Expenses.”',
        ],
      },
    ],
    notes: {
      lines: [
        'Quorvin can also find receipts in your email. Choose an inbox in My Profile → Communications.',
      ],
    },
  },
  {
    id: 'supplies',
    title: 'Purchasing / Shopping',
    icon: 'cart',
    intro:
      'One shared list of what your team needs to buy, what’s on the way, and what’s arrived. Everyone can add to it, and nothing gets bought twice.',
    subsections: [
      {
        heading: 'Add what you need',
        icon: 'plus',
        commands: parseGuideCommands(
          'Add [item] to the shopping list',
          'We need [number] boxes of [item] by [date]',
          'Add everything from the [plan] plan to the list',
        ),
      },
      {
        heading: 'Order and receive',
        icon: 'shopping',
        commands: parseGuideCommands(
          'Mark [item] as ordered for $[amount]',
          'Mark [item] as received',
          'What is still on its way?',
        ),
      },
    ],
    notes: { lines: ['Keep separate lists for the office, the shop, and individual jobs.'] },
  },
  {
    id: 'timetracking',
    title: 'Time Tracking',
    icon: 'clock',
    intro:
      'Start a timer when you begin, or add your hours at the end of the day. See where your week went and what each job really cost.',
    subsections: [
      {
        heading: 'Track your time',
        icon: 'play',
        commands: parseGuideCommands(
          'Start the timer for [project]',
          'Stop the timer',
          'Log [number] hours on [project] for yesterday',
        ),
      },
      {
        heading: 'Look back',
        icon: 'graph',
        commands: parseGuideCommands(
          'How many hours went into [project]?',
          'Show my hours for last week',
          'Who worked on [project] in [month]?',
        ),
      },
    ],
    notes: { lines: ['If you forget the timer, you can add and correct entries later.'] },
  },
  {
    id: 'meetingnotes',
    title: 'Meeting Notes',
    icon: 'note',
    intro:
      'Record a meeting or upload a recording to get a transcript, a summary, and a list of who’s doing what.',
    subsections: [
      {
        heading: 'Add a meeting',
        icon: 'mic',
        steps: [
          'Choose “New Meeting” in Meeting Notes to create a meeting, then select “Record” or “Upload File” to add the audio.',
          'Name each speaker once, and their name appears throughout the transcript.',
          'Review the summary and share it with everyone who attended.',
        ],
      },
      {
        heading: 'Ask about it',
        icon: 'search',
        commands: parseGuideCommands(
          'What did we promise [Name] in our last meeting?',
          'Turn the next steps into tasks',
          'Write a follow-up email to everyone who was there',
        ),
      },
    ],
    notes: { lines: ['Get everyone’s consent before you record.'] },
  },
  {
    id: 'conversation-folders',
    title: 'Conversation Folders',
    icon: 'folder',
    intro:
      'Keep related conversations together in folders. You can move a conversation at any time or start a new one right in a folder.',
    subsections: [
      {
        heading: 'Sort your chats',
        icon: 'folder',
        steps: [
          'Choose “New” next to “My Folders” in the conversation list.',
          'To move a conversation, choose “Move Thread” from its menu.',
          'Open a folder to see its conversations or start a new one there.',
        ],
      },
      {
        heading: 'Find any chat',
        icon: 'search',
        description:
          'Use the search box above the list to find any conversation by its title or text, no matter which folder it’s in.',
      },
    ],
  },
  {
    id: 'projects',
    title: 'Team Projects',
    icon: 'briefcase',
    intro:
      'A project keeps a job’s people, dates, files, notes, and conversations together. When you ask a question there, Quorvin knows which job you mean.',
    subsections: [
      {
        heading: 'Create and track projects',
        icon: 'plus',
        commands: parseGuideCommands(
          'Create a project: [name]',
          'How is the [project] project going?',
          'Which projects are due this month?',
        ),
      },
      {
        heading: 'Work on a project',
        icon: 'chat',
        commands: parseGuideCommands(
          'Add a note to [project]: [note]',
          'Share this file with the [project] team',
          'What did we agree on with the customer for [project]?',
        ),
        description:
          'Everyone on a project can read its conversations. Private ones stay in your own list.',
      },
    ],
    notes: { lines: ['Client companies can see the projects you share with them.'] },
  },
  {
    id: 'planning',
    title: 'Planning & Plan Documents',
    icon: 'list',
    intro:
      'Describe what you want to do and get a plan with steps, dates, and supplies. Check off steps, log your progress, and turn the plan into a document whenever you need to share it.',
    subsections: [
      {
        heading: 'Draft a plan',
        icon: 'wand',
        commands: parseGuideCommands(
          'Draft a plan for [project]',
          'Make a checklist for [job]',
          'Plan a week of meals for a crew of [number]',
        ),
        examples: [
          '“Draft a plan for opening a second location this fall”',
          '“Make a plan for storm season, including what we need to buy”',
        ],
      },
      {
        heading: 'Stay on track',
        icon: 'check',
        commands: parseGuideCommands(
          'What’s next in the [plan] plan?',
          'Add a step to [plan]: [step]',
          'Log a reading in [plan]: [number]',
        ),
      },
      {
        heading: 'Create a document',
        icon: 'document',
        commands: parseGuideCommands(
          'Make a PDF of the [plan] plan for the customer',
          'Write a one-page summary of [plan]',
        ),
      },
    ],
    notes: { lines: ['Ask Quorvin to add a plan’s supplies to your shopping list.'] },
  },
  {
    id: 'marketintelligence',
    title: 'Market Intelligence',
    icon: 'graph',
    intro:
      'Research customers, competitors, and locations, with sources included. Enter a type of business and an area, then save the businesses worth a visit.',
    subsections: [
      {
        heading: 'Find businesses',
        icon: 'search',
        commands: parseGuideCommands(
          'Find property managers within [number] miles',
          'Which restaurants near [town] opened this year?',
          'Save these businesses as a list',
        ),
      },
      {
        heading: 'Know your competition',
        icon: 'eye',
        commands: parseGuideCommands(
          'Compare us with [Company]',
          'What do people like about [Company]?',
        ),
      },
      {
        heading: 'Questions worth asking',
        icon: 'lightbulb',
        commands: parseGuideCommands('Which neighborhoods are a good fit for our services?'),
        examples: [
          'Which areas have a lot of homes with roofs over 20 years old?',
          'Which streets should we send a gutter mailer to?',
          'Who manages more than 10 buildings in our county?',
        ],
      },
    ],
    notes: {
      lines: ['Research runs in the background, and the panel shows when it’s done.'],
    },
  },
  {
    id: 'campaigns',
    title: 'Campaigns',
    icon: 'megaphone',
    intro:
      'Keep everything for a campaign in one place: the audience, budget, copy, images, and ad results.',
    subsections: [
      {
        heading: 'Plan a campaign',
        icon: 'plus',
        commands: parseGuideCommands(
          'Plan a campaign for [offer]',
          'Who should we target with our [season] offer?',
          'Write five headlines for [campaign]',
        ),
      },
      {
        heading: 'See the results',
        icon: 'graph',
        commands: parseGuideCommands(
          'How is [campaign] doing?',
          'Which ad brought in the most calls?',
          'Mark [campaign] as active',
        ),
      },
      {
        heading: 'Save a good answer',
        icon: 'star',
        description:
          'After Quorvin writes something for a campaign in chat, choose “Save to Campaign” below the response. You’ll find it in the campaign’s assets.',
      },
    ],
    notes: {
      lines: [
        'Campaigns here are for planning. You run and pay for your ads on the ad platforms themselves.',
      ],
    },
  },
  {
    id: 'servicerequests',
    title: 'Service Requests',
    icon: 'ticket',
    intro:
      'See every customer request in one list, whether it came in by phone, email, message, or your website. Each one shows its history and what should happen next.',
    subsections: [
      {
        heading: 'Keep an eye on them',
        icon: 'eye',
        commands: parseGuideCommands(
          'Which requests are open?',
          'Who’s been waiting for more than a day?',
          'Show new requests about [service]',
        ),
      },
      {
        heading: 'Reply and hand off',
        icon: 'reply',
        commands: parseGuideCommands(
          'Tell [Name] we can come on [date]',
          'Assign [Name]’s request to [teammate]',
          'Turn this request into a lead',
        ),
      },
      {
        heading: 'Book a visit',
        icon: 'calendar',
        steps: [
          'Open the appointment request and choose “Confirm.”',
          'Enter the date and the time of the visit.',
          'Choose “Confirm” again.',
        ],
      },
    ],
    notes: { lines: ['In Workflows, choose who gets notified about each type of request.'] },
  },
  {
    id: 'phoneagent',
    title: 'Phone Agent',
    icon: 'phone',
    intro:
      'Your phone agent answers in your company’s name when you can’t pick up. It finds out what callers need and leaves you a request with a summary and the recording.',
    subsections: [
      {
        heading: 'Set it up',
        icon: 'gear',
        steps: [
          'Open Service Requests → Settings.',
          'Choose an area code under “Phone Agent” to get a number.',
          'Forward your unanswered calls to that number. The same page has instructions for each carrier.',
          'Call the number once to test it.',
        ],
      },
      {
        heading: 'Ask about calls',
        icon: 'search',
        commands: parseGuideCommands(
          'Who called while I was away?',
          'What did the caller from [town] want?',
          'Who do I need to call back today?',
        ),
      },
    ],
    notes: {
      lines: [
        'Your phone agent answers questions using the information in My Company. If something’s missing there, it can’t tell callers about it.',
        'Unknown callers are listed separately, so you can add them to your contacts.',
      ],
    },
  },
  {
    id: 'emailassistant',
    title: 'Email Assistant',
    icon: 'mail',
    intro:
      'Your assistant answers your email when you’re in a meeting, on vacation, or off for the day. It identifies itself as your AI assistant and copies you on every reply.',
    subsections: [
      {
        heading: 'Turn it on',
        icon: 'gear',
        steps: [
          'Open My Profile → Communications.',
          'Turn on “Answer my email?”',
          'Choose a reason and duration, then save.',
        ],
      },
      {
        heading: 'Teach it',
        icon: 'brain',
        commands: parseGuideCommands(
          'Emails from [Name] are always important',
          'Never show me messages about [topic]',
          'Write replies the way I do',
        ),
      },
      {
        heading: 'Clean up',
        icon: 'check',
        description:
          'Cleanup finds newsletters, notifications, and old ads, and suggests what to clear out. You’ll see the full list before anything is moved, and you can restore moved messages.',
      },
    ],
    notes: {
      lines: [
        'It only monitors your default inbox. In chat, you can ask about any mailbox you’ve connected.',
      ],
    },
  },
  {
    id: 'automation',
    title: 'Routines & Automation',
    icon: 'bolt',
    intro:
      'A routine is a task Quorvin runs for you, on a schedule or whenever you ask. Describe it once, then see what each run finds.',
    subsections: [
      {
        heading: 'Create a routine',
        icon: 'plus',
        commands: parseGuideCommands(
          'Every Monday, list the quotes that expire this week',
          'Summarize my new emails every morning at 7',
          'Check [website] every day for new bid requests',
        ),
      },
      {
        heading: 'Manage routines',
        icon: 'list',
        commands: parseGuideCommands(
          'Run my [routine] routine now',
          'What did the last run find?',
          'Pause [routine] until [date]',
        ),
      },
      {
        heading: 'Compare documents',
        icon: 'document',
        description:
          'A comparison routine checks one document against another, such as a submittal against its specification. It lists each difference and where to find it.',
        examples: ['“Compare this subcontract with our standard terms”'],
        commands: parseGuideCommands('Compare [document] with [document]'),
      },
    ],
    notes: {
      lines: ['Each run creates a report. You can filter Routine Results for major findings.'],
    },
  },
  {
    id: 'organization',
    title: 'Organization Tools',
    icon: 'building',
    intro:
      'Quorvin bases its answers on your contacts, client companies, and company profile. Keep them up to date, and you’ll have less to explain.',
    subsections: [
      {
        heading: 'People and companies',
        icon: 'user',
        commands: parseGuideCommands(
          'Add a contact: [Name], [company], [phone]',
          'What do we know about [Company]?',
          'Who at [Company] makes decisions about [topic]?',
        ),
      },
      {
        heading: 'Your own company',
        icon: 'building',
        commands: parseGuideCommands(
          'What would you tell a customer about our warranty?',
          'Add a service: [service], starting at $[amount]',
          'What’s missing from our company profile?',
        ),
      },
      {
        heading: 'Import a list',
        icon: 'document',
        steps: [
          'Open Contacts and choose “Import contacts.”',
          'Choose a CSV file, or your Microsoft contacts.',
          'Review the results, select the ones you want, and save them.',
        ],
      },
    ],
    notes: {
      lines: [
        'Guided setup fills out long forms using your website, a file, or notes you paste in.',
      ],
    },
  },
]
