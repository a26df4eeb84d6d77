/*
 * Holds the catalog of video tutorials and the search over it. The lessons are written by hand as
 * short tuples under their category, then flattened once, when the module loads, into
 * `VIDEO_TUTORIALS`, where each entry also gets its category and a numbered video ID.
 * `groupMatchingTutorialsByCategory` filters that flat list and splits it into categories again
 * for display. The order of the categories and of the lessons in them decides both what is shown
 * first and which video belongs to which lesson.
 */
import { normalizeForSearch } from '../../../lib/text.ts'

/**
 * The order of these keys matters as much as the order of the lessons, because the videos are
 * numbered category by category. Moving `personal` above `general`, for example, would give its
 * first lesson number 8 instead of 19, and so a different video. A new category is only harmless
 * to existing numbers at the end. The labels are display text and can change freely.
 */
export const TUTORIAL_CATEGORIES = {
  getting_started: 'Getting Started',
  general: 'General',
  personal: 'Personal Tools - Streamline Your Day',
  business_operations: 'Business Operations - Get Work Done',
  sales_marketing: 'Sales & Marketing - Grow Your Business',
  team_mgmt: 'Team Management - Run Your Team',
  settings_account: 'Settings & Account - Customize Your Experience',
} as const

/**
 * Follows the keys above, so a category added there causes a type error in `LESSONS` until it has
 * an entry for its lessons.
 */
export type TutorialCategory = keyof typeof TUTORIAL_CATEGORIES

/**
 * `Object.keys` returns plain strings, hence the cast. It keeps the order in which the keys are
 * written, since none of them looks like an integer. Both the numbering of the videos and the
 * order of the groups in the search result come from this array, not from the order of the keys in
 * `LESSONS`.
 */
const CATEGORY_IDS = Object.keys(TUTORIAL_CATEGORIES) as TutorialCategory[]

/**
 * A lesson after it has been joined with its category and video ID. The two IDs are independent:
 * `id` is written by hand and stays the same when lessons move, while `youtubeId` depends on the
 * position in the whole list.
 */
export interface VideoTutorial {
  /**
   * Id by which other parts of the app link to the tutorial. For example, `ms-1` is about choosing
   * a model.
   */
  id: string
  /** ID of the video at the video host, such as "qv-video-07". */
  youtubeId: string
  /**
   * Also serves as the search text when a link opens the panel, so the title has to be findable by
   * the search below. A title that is part of another tutorial's text would bring up both.
   */
  title: string
  /**
   * Searched along with the title, so rewording it changes which searches find the tutorial.
   */
  description: string
  /**
   * The key of the category, not its label. It is taken from the entry in `LESSONS` that contains
   * the lesson, so a lesson can't name a different category from the one it is listed under.
   */
  category: TutorialCategory
  /** Length of the video in minutes and seconds, such as "7:05". */
  duration?: string
}

/**
 * The position alone tells these values apart. All four are strings, so the compiler won't notice
 * if two of them are swapped, such as the title and the description. The duration comes second
 * here and is required, although it is optional in `VideoTutorial`.
 */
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
      'Tour the main screen',
      'Where to find your conversations, tools, and dashboard, and how to get back to them.',
    ],
    [
      'help-1',
      '2:35',
      'Get help anytime',
      'Type “help” in the chat, open the Help Guide, or choose “How does this work?” in a tool.',
    ],
    [
      'icons-1',
      '3:10',
      'What the chat icons do',
      'A look at every button next to the message field and below each response.',
    ],
    [
      'chats-1',
      '3:45',
      'Find and organize your chats',
      'Search old conversations, rename them, and organize them in folders.',
    ],
    [
      'notices-1',
      '2:15',
      'Notifications that matter',
      'What the bell icon shows, and how to choose what you get by email or on your phone.',
    ],
    [
      'account-1',
      '4:05',
      'Your account in five minutes',
      'Your name, time zone, password, and theme: a few settings worth checking on day one.',
    ],
    [
      'ms-1',
      '3:30',
      'Choose your AI model',
      'Which models are fast, which think longer, and when it’s worth switching.',
    ],
  ],
  general: [
    [
      'talk-1',
      '5:10',
      'How to talk to Quorvin',
      'Use full sentences, a little context, and one clear request to turn good answers into great ones.',
    ],
    [
      'habits-1',
      '4:25',
      'Seven good habits',
      'When to start a new chat, how to correct an answer, and other habits that save you hours.',
    ],
    [
      'recall-1',
      '3:55',
      'What Quorvin remembers',
      'Tell it something once, ask about it weeks later, and have it forget what’s no longer true.',
    ],
    [
      'personas-1',
      '2:40',
      'Switch between personas',
      'Each one has its own voice and style, so listen to them before you choose who answers you.',
    ],
    [
      'mail-access-1',
      '6:15',
      'Let Quorvin read your email',
      'Connect Google, Microsoft, or any other email account, and choose which folders Quorvin can read.',
    ],
    [
      'address-1',
      '3:05',
      'Quorvin’s own email address',
      'Forward an email or CC Quorvin, and it’ll read, answer, or file the message.',
    ],
    [
      'send-1',
      '4:50',
      'Send emails and messages from chat',
      'Say who it’s for and what it’s about, review the draft, then send it.',
    ],
    [
      'connect-1',
      '5:35',
      'Set up your calendar and drive folders',
      'Connect your calendar and shared files to get better answers.',
    ],
    [
      'status-1',
      '3:20',
      'Ask for a status report',
      'Ask one question to get a one-page summary of your tasks, email, requests, and finances.',
    ],
    [
      'pictures-1',
      '6:40',
      'Create and edit images',
      'Describe the image you want, then refine it until it’s right.',
    ],
    [
      'clips-1',
      '7:25',
      'Make a short video in chat',
      'Describe your video, review the plan, and edit individual scenes afterward.',
    ],
  ],
  personal: [
    [
      'profile-1',
      '4:30',
      'My Profile: introduce yourself once',
      'Add your details once, and you won’t have to explain them in every chat.',
    ],
    [
      'reminders-1',
      '3:15',
      'Set reminders your way',
      'One-time or weekly, by email or on your phone: just say “Friday at four.”',
    ],
    [
      'files-1',
      '5:00',
      'Find files by what’s in them',
      'Upload files, search their contents, and bring documents back into your chat.',
    ],
    [
      'tasks-1',
      '2:50',
      'Plan your day with Daily Tasks',
      'List your tasks in order of importance, and let Quorvin carry over whatever’s left.',
    ],
    [
      'planning-1',
      '8:10',
      'Planning: from idea to finished job',
      'Draft a plan, add steps, dates, and supplies, and log your progress as you go.',
    ],
    [
      'bug-1',
      '1:55',
      'Write a helpful bug report',
      'What to include so the problem can be found and fixed.',
    ],
  ],
  business_operations: [
    [
      'routines-1',
      '9:05',
      'Routines: work on autopilot',
      'Describe a task in plain English, choose when it runs, and see what each run finds.',
    ],
    [
      'reviews-1',
      '7:45',
      'Get a document reviewed',
      'See a contract’s risks, gaps, and unusual clauses, and where each one appears.',
    ],
    [
      'meetings-1',
      '5:20',
      'Automatic meeting notes',
      'Record or upload a meeting, name the speakers, and share what was agreed.',
    ],
    [
      'hours-1',
      '4:15',
      'Track time without thinking about it',
      'Start a timer or add hours at the end of the day, and see where your week went.',
    ],
    [
      'expenses-1',
      '6:30',
      'Expense Tracker: scan your receipts',
      'Take a photo and check the details, and everything’s ready for your accountant at month-end.',
    ],
    [
      'finance-1',
      '5:55',
      'Get to know the Finance Desk',
      'Overdue invoices, new payments, and approvals from your accounting software, in one list.',
    ],
    [
      'commerce-1',
      '6:05',
      'Run your store from the Commerce Desk',
      'Your online store’s orders, inventory, and payouts, plus what needs a decision today.',
    ],
    [
      'purchasing-1',
      '4:00',
      'Purchasing: from order to delivery',
      'One list for the whole team, from “we need tape” to tape on the shelf.',
    ],
    [
      'companies-1',
      '7:15',
      'Client Companies & My Company',
      'Services, prices, people, and policies: the facts Quorvin uses to answer customers.',
    ],
    [
      'documents-1',
      '8:40',
      'Estimates, proposals, and contracts',
      'Create a template once, and every document will match your branding.',
    ],
    [
      'projects-1',
      '6:50',
      'Organize your projects',
      'Keep each job’s people, dates, files, and conversations in one place for your team.',
    ],
  ],
  sales_marketing: [
    [
      'requests-1',
      '8:25',
      'Service Requests from every channel',
      'Get calls, emails, and website messages in one list, then reply, hand off, or book a visit.',
    ],
    [
      'leads-1',
      '7:00',
      'Lead Tracker: never miss a lead',
      'See who’s waiting for a call, move leads along, and import leads from your CRM.',
    ],
    [
      'studio-1',
      '12:30',
      'Creatives: flyers, signs, and ads',
      'Start with a layout in your brand colors, edit anything you like, then print or share it.',
    ],
    [
      'contacts-1',
      '4:40',
      'Know your contacts',
      'See who they are, what you promised them, and everything you’ve shared since.',
    ],
    [
      'market-1',
      '9:50',
      'Research your market',
      'Find businesses and neighborhoods worth visiting, compare competitors, and save your sources.',
    ],
    [
      'campaigns-1',
      '8:55',
      'Plan a campaign and track the results',
      'Go from a brief to copy, images, tracking links, and ad reports.',
    ],
    [
      'newsletters-1',
      '7:35',
      'Your monthly newsletter',
      'Quorvin drafts each issue, you approve it, and then you can see who opened it.',
    ],
    [
      'websites-1',
      '10:15',
      'Manage your website',
      'Edit a page, add an event, and always know what’s live and what’s still a draft.',
    ],
    [
      'blog-1',
      '6:20',
      'Plan a month of blog posts',
      'Plan posts on a calendar, have them written, and publish after a final review.',
    ],
    [
      'widget-1',
      '5:25',
      'Add chat to your website',
      'Let visitors ask questions anytime, and see what they asked after hours.',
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
      'Workflows: automate everyday work',
      'Turn inquiries into leads, send forms to the right person, and get a briefing at 7 a.m.',
    ],
    [
      'users-1',
      '6:10',
      'Invite teammates and manage access',
      'Set each person’s role, tools, and access to financial data.',
    ],
    [
      'bugs-1',
      '2:45',
      'Track reported bugs',
      'See what your team has reported, add notes, and check what’s been fixed.',
    ],
  ],
  settings_account: [
    [
      'persona-1',
      '5:45',
      'Create your own persona',
      'A name, personality, and voice that fit your business.',
    ],
    [
      'integrations-1',
      '8:05',
      'Connect the services you use',
      'Accounting, storage, chat, and CRM: what each connection allows, and how to disconnect it.',
    ],
    [
      'memory-1',
      '4:55',
      'Tidy up with Memory Manager',
      'See what’s in your company’s shared memory, correct it, and remove what’s out of date.',
    ],
    [
      'system-1',
      '6:25',
      'System Settings for owners',
      'Your logo, colors, and industry, plus rules that apply to everyone.',
    ],
    [
      'import-1',
      '3:50',
      'Move your old chats over',
      'Import conversations from another assistant and pick up where you left off.',
    ],
  ],
}

/**
 * The numbering needs its own `map` after the lists are joined: inside the inner `map`, the index
 * would start again at 0 in each category and produce duplicate video IDs. Here it runs through
 * the whole list. `ms-1` is the seventh lesson, so its index 6 gives "qv-video-07"; `talk-1` opens
 * the next category with index 7 and gets "qv-video-08". The last lesson, `import-1`, has index 53
 * and gets "qv-video-54". `padStart` only adds a zero to numbers below 10.
 */
export const VIDEO_TUTORIALS: readonly VideoTutorial[] = CATEGORY_IDS.flatMap((category) =>
  LESSONS[category].map(([id, duration, title, description]) => ({
    id,
    duration,
    title,
    description,
    category,
  })),
).map((tutorial, index) => ({
  ...tutorial,
  youtubeId: `qv-video-${String(index + 1).padStart(2, '0')}`,
}))

/** Returns the tutorials that match a search, grouped by category. */
export function groupMatchingTutorialsByCategory(
  category: TutorialCategory | 'all',
  search: string,
) {
  // If the search is empty or only spaces, `trim()` returns an empty string and `&&` passes it on
  // without normalizing. Every text includes the empty string, so all tutorials of the chosen
  // category match.
  const query = search.trim() && normalizeForSearch(search)
  // The query is looked for as one piece of text, not word by word, and it must lie entirely
  // within the title or entirely within the description. Both sides go through
  // `normalizeForSearch`, since otherwise they could differ in form and miss each other. Category
  // labels and IDs aren't searched.
  const matchesSearch = ({ title, description }: VideoTutorial) =>
    normalizeForSearch(title).includes(query) || normalizeForSearch(description).includes(query)
  // Choosing the categories first keeps the groups in display order. With `personal` and no
  // search, one group of 6 tutorials remains; with `all` and no search, there are 7 groups with 54
  // tutorials. Groups without a match are dropped at the end, so no heading stands above an empty
  // list, and an empty result means that nothing matched at all.
  return CATEGORY_IDS.filter((each) => category === 'all' || category === each)
    .map((each) => ({
      category: each,
      tutorials: VIDEO_TUTORIALS.filter(
        (tutorial) => tutorial.category === each && matchesSearch(tutorial),
      ),
    }))
    .filter(({ tutorials }) => tutorials.length > 0)
}
