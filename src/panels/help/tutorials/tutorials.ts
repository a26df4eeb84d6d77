import { normalizeForSearch } from '../../../lib/text.ts'
export const TUTORIAL_CATEGORIES = {
  getting_started: 'Getting Started',
  general: 'General',
  personal: 'Personal Tools - Streamline Your Day',
  business_operations: 'Business Operations - Get Work Done',
  sales_marketing: 'Sales & Marketing - Grow Your Business',
  team_mgmt: 'Team Management - Run Your Team',
  settings_account: 'Settings & Account - Customize Your Experience',
} as const

export type TutorialCategory = keyof typeof TUTORIAL_CATEGORIES

const CATEGORY_IDS = Object.keys(TUTORIAL_CATEGORIES) as TutorialCategory[]

export interface VideoTutorial {
  /**
   * Id by which other parts of the app link to the tutorial. For example, `ms-1` is about choosing
   * a model.
   */
  id: string
  /** ID of the video at the video host. */
  youtubeId: string
  title: string
  description: string
  category: TutorialCategory
  /** Length of the video in minutes and seconds, such as "7:05". */
  duration?: string
}

type Lesson = [id: string, duration: string, title: string, description: string]

/**
 * Don't reorder these lessons or insert new ones between them: their video IDs are numbered in this
 * order.
 */
const LESSONS: Record<TutorialCategory, Lesson[]> = {
  getting_started: [
    [
      'home-1',
      '4:20',
      'A walk through the main screen',
      'Where your conversations, the tools and your dashboard are, and how to find your way back.',
    ],
    [
      'help-1',
      '2:35',
      'Ask for help at any time',
      'Say “help” in the chat, open the Help Guide, or press “How does this work?” in a tool.',
    ],
    [
      'icons-1',
      '3:10',
      'What the icons around the chat do',
      'The buttons next to the message field and below each answer, one by one.',
    ],
    [
      'chats-1',
      '3:45',
      'Find and organize your chats',
      'Search old conversations, rename them, and keep what belongs together in folders.',
    ],
    [
      'notices-1',
      '2:15',
      'Notifications that matter',
      'What the bell tells you, and how to choose what reaches you by email or on your phone.',
    ],
    [
      'account-1',
      '4:05',
      'Your account in five minutes',
      'Your name, time zone, password and look: the few settings worth a visit on the first day.',
    ],
    [
      'ms-1',
      '3:30',
      'Choosing your AI model',
      'Which one is quick, which one thinks longer, and when it pays to switch.',
    ],
  ],
  general: [
    [
      'talk-1',
      '5:10',
      'How to talk to Quorvin',
      'Full sentences, a little context and one clear request: what turns a good answer into a great one.',
    ],
    [
      'habits-1',
      '4:25',
      'Seven good habits',
      'When to start a new chat, how to correct an answer, and other habits of people who save hours.',
    ],
    [
      'recall-1',
      '3:55',
      'What Quorvin remembers',
      'Tell it something once, ask for it weeks later, and make it forget what’s no longer true.',
    ],
    [
      'personas-1',
      '2:40',
      'Switch between personas',
      'Each has its own voice and manner. Listen to them and choose who answers you.',
    ],
    [
      'mail-access-1',
      '6:15',
      'Let Quorvin read your mailbox',
      'Connect Google, Microsoft or any other mailbox, and decide which folders it can look at.',
    ],
    [
      'address-1',
      '3:05',
      'Quorvin’s own email address',
      'Forward a message or copy Quorvin on it: it reads, answers or files what you send.',
    ],
    [
      'send-1',
      '4:50',
      'Send emails and texts from the chat',
      'Say who to write to and what about, read the draft, and send it.',
    ],
    [
      'connect-1',
      '5:35',
      'Set up your calendar and drive folders',
      'Two connections that make most answers better: your appointments and your shared files.',
    ],
    [
      'status-1',
      '3:20',
      'Ask for a status report',
      'One question that gathers tasks, mail, requests and money into a page you can read over coffee.',
    ],
    [
      'pictures-1',
      '6:40',
      'Make and change images',
      'From a sentence to a picture, and from a good picture to the right one.',
    ],
    [
      'clips-1',
      '7:25',
      'Make a short video in the chat',
      'Describe it, look at the plan first, and change a single scene afterward.',
    ],
  ],
  personal: [
    [
      'profile-1',
      '4:30',
      'My Profile: introduce yourself once',
      'Write it here once, and you won’t have to explain it in a conversation again.',
    ],
    [
      'reminders-1',
      '3:15',
      'Reminders that find you',
      'Once or every week, by email or on your phone, in words such as “Friday at four”.',
    ],
    [
      'files-1',
      '5:00',
      'Your files, found by what they say',
      'Upload, search by content, and bring a document back into the conversation.',
    ],
    [
      'tasks-1',
      '2:50',
      'Daily Tasks in two minutes a day',
      'Write them down, order them by importance, and let Quorvin carry over the rest.',
    ],
    [
      'planning-1',
      '8:10',
      'Planning: from idea to finished job',
      'Draft a plan, add steps, dates and supplies, and keep its log as work goes on.',
    ],
    [
      'bug-1',
      '1:55',
      'Report a bug that can be fixed',
      'What to write, and where you see what became of it.',
    ],
  ],
  business_operations: [
    [
      'routines-1',
      '9:05',
      'Routines: work that does itself',
      'Describe a task in plain words, choose when it runs, and read what each run has found.',
    ],
    [
      'reviews-1',
      '7:45',
      'Have a document reviewed',
      'Risks, gaps and odd clauses in a contract, each with its place on the page.',
    ],
    [
      'meetings-1',
      '5:20',
      'Meeting notes without writing',
      'Record or upload a conversation, name the speakers, and share what was agreed.',
    ],
    [
      'hours-1',
      '4:15',
      'Track time without thinking about it',
      'Start the timer, or add the hours in the evening, and see where the week went.',
    ],
    [
      'expenses-1',
      '6:30',
      'Expense Tracker: receipts by photo',
      'Photograph, check, done. At the end of the month everything is ready for your accountant.',
    ],
    [
      'finance-1',
      '5:55',
      'A morning at the Finance Desk',
      'Late invoices, new payments and approvals from your accounting service, in one list.',
    ],
    [
      'commerce-1',
      '6:05',
      'Run your store from the Commerce Desk',
      'Orders, stock and payouts of your online store, and what needs a decision today.',
    ],
    [
      'purchasing-1',
      '4:00',
      'Purchasing: what to buy, what has arrived',
      'One list for the whole team, from “we need tape” to the delivery on the shelf.',
    ],
    [
      'companies-1',
      '7:15',
      'Client Companies and your own',
      'Services, prices, people and policies: the facts behind every answer to a customer.',
    ],
    [
      'documents-1',
      '8:40',
      'Estimates, proposals and contracts',
      'Make a template once, then have each document written in your own look.',
    ],
    [
      'projects-1',
      '6:50',
      'Keep projects together',
      'People, dates, files and conversations of a job in one place that the team shares.',
    ],
  ],
  sales_marketing: [
    [
      'requests-1',
      '8:25',
      'Service Requests from every channel',
      'Calls, emails and website messages arrive in one list. Answer, hand over or book a visit.',
    ],
    [
      'leads-1',
      '7:00',
      'Lead Tracker: nobody is forgotten',
      'See who’s waiting for a call, move a lead along, and bring in the leads from your CRM.',
    ],
    [
      'studio-1',
      '12:30',
      'Creatives: flyers, signs and ads',
      'Start from a layout in your own colors, change what you like, and print it or share it.',
    ],
    [
      'contacts-1',
      '4:40',
      'Contacts with a memory',
      'Who they are, what you promised them, and everything you have shared since.',
    ],
    [
      'market-1',
      '9:50',
      'Research your market',
      'Find businesses and neighborhoods worth a visit, compare competitors and keep the sources.',
    ],
    [
      'campaigns-1',
      '8:55',
      'Plan a campaign and see what it brings',
      'From the brief to texts, pictures and ad reports, with every link counted.',
    ],
    [
      'newsletters-1',
      '7:35',
      'A newsletter every month',
      'Quorvin prepares the issue, you read it and say yes. Then see who opened it.',
    ],
    [
      'websites-1',
      '10:15',
      'Manage your website',
      'Change a page, add an event, and always know what’s public and what’s a draft.',
    ],
    [
      'blog-1',
      '6:20',
      'Fill your blog for a month',
      'Plan posts on a calendar, have them written, and publish after a last look.',
    ],
    [
      'widget-1',
      '5:25',
      'A chat for your visitors',
      'Put the chat on your own pages and read what people asked while you slept.',
    ],
  ],
  team_mgmt: [
    [
      'usage-1',
      '3:35',
      'Usage & Analytics at a glance',
      'Who uses Quorvin, how much, and what it costs.',
    ],
    [
      'workflows-1',
      '9:20',
      'Workflows: what happens automatically',
      'An inquiry becomes a lead, a form reaches the right person, a briefing comes at seven.',
    ],
    [
      'users-1',
      '6:10',
      'Invite people and decide what they see',
      'Roles, tools and access to money matters, one person at a time.',
    ],
    [
      'bugs-1',
      '2:45',
      'Follow reported bugs',
      'Read what your team has reported, add notes, and see what’s been fixed.',
    ],
  ],
  settings_account: [
    [
      'persona-1',
      '5:45',
      'Create a persona of your own',
      'A name, a manner and a voice that fit your business.',
    ],
    [
      'integrations-1',
      '8:05',
      'Connect the services you use',
      'Accounting, storage, chat and customer records: what each connection allows, and how to end it.',
    ],
    [
      'memory-1',
      '4:55',
      'Tidy up in the Memory Manager',
      'Read what the company’s shared memory holds, correct it, and remove what’s out of date.',
    ],
    [
      'system-1',
      '6:25',
      'System Settings for owners',
      'Your logo and colors, your line of business, and rules that apply to everyone.',
    ],
    [
      'import-1',
      '3:50',
      'Bring your old chats along',
      'Import conversations from another assistant and pick up where you left off.',
    ],
  ],
}

export const VIDEO_TUTORIALS: readonly VideoTutorial[] = CATEGORY_IDS.flatMap((category) =>
  LESSONS[category].map((lesson) => ({ category, lesson })),
).map(({ category, lesson: [id, duration, title, description] }, index) => ({
  id,
  youtubeId: `qv-video-${String(index + 1).padStart(2, '0')}`,
  title,
  description,
  category,
  duration,
}))

/** Returns the tutorials that match a search, grouped by category. */
export function groupMatchingTutorialsByCategory(
  category: TutorialCategory | 'all',
  search: string,
) {
  const query = search.trim() && normalizeForSearch(search)
  const matchesSearch = ({ title, description }: VideoTutorial) =>
    normalizeForSearch(title).includes(query) || normalizeForSearch(description).includes(query)
  return CATEGORY_IDS.filter((each) => category === 'all' || category === each)
    .map((each) => ({
      category: each,
      tutorials: VIDEO_TUTORIALS.filter((one) => one.category === each && matchesSearch(one)),
    }))
    .filter(({ tutorials }) => tutorials.length > 0)
}
