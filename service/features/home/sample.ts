/*
 * Supplies the fixed content of the home screen: the modules and templates that preferences.ts
 * offers, the sections that dashboard.ts registers at the start, and the daily briefing. The
 * sections and the briefing come from functions, so each caller gets an object of its own and the
 * dates are worked out at the time of the call. That matters because dashboard.ts keeps one
 * briefing and changes its dismissed field, while skills.ts and topics.ts create fresh copies just
 * to read their text.
 */
import { CUSTOMERS, JOBS, SUPPLIERS } from '../../company/company.ts'
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'

/**
 * Takes the first job in the list, so the order of JOBS decides which one the briefing's intro
 * names. The rest of that sentence, about a quote that expires in three days, is fixed text and
 * has to suit whichever job comes first.
 */
const [harborStreet] = JOBS
/**
 * The first two customers, again by position. The briefing calls the first one 'She' and mentions
 * a loading door at the second one's company, so reordering CUSTOMERS can make these sentences
 * wrong.
 */
const [whitfield, milton] = CUSTOMERS
/**
 * Only the company of the first supplier is used, in the briefing's last item.
 */
const [alder] = SUPPLIERS

/** The modules that users can add to the dashboard, as described in its settings. */
export const MODULES: [key: string, label: string, description: string][] = [
  ['email', 'Email & Priority', 'Important messages and the latest inbox checks'],
  ['calendar', 'Calendar & Reminders', 'Upcoming events from one of your calendars'],
  ['daily_tasks', 'Today’s Focus', 'Tasks that are due today or overdue'],
  ['reminders', 'Reminders', 'Your upcoming reminders'],
  ['quick_actions', 'Quick Actions', 'Common ways to start a conversation'],
  ['recent_activity', 'Recent Activity', 'Your latest conversations and files'],
  ['files', 'Files & Documents', 'Recent files and shortcuts to create new ones'],
  ['news', 'News', 'Headlines from your briefing'],
  ['goals', 'Goals', 'Progress toward your goals'],
  ['plans', 'Recent Plans', 'Recently updated plans'],
  ['routines', 'Routines', 'Results and Run Now shortcuts'],
  ['service_requests', 'Service Requests', 'Unread requests from every channel'],
  ['contacts_crm', 'Contacts & CRM', 'Contact search and CRM connections'],
  ['sales', 'Sales Pipeline', 'Quotes, estimates, and clients'],
  ['sales_performance', 'Sales Performance', 'This month’s sales compared with your target'],
  ['lead_tracker', 'Lead Tracker', 'Open leads and their next steps'],
  ['market_intelligence', 'Market Intelligence', 'Lead lists and research'],
  ['executive_operations', 'Executive Operations', 'Projects, requests, meetings, and hours'],
  ['marketing', 'Marketing & Audience', 'Campaigns, newsletters, and website chats'],
  ['finance', 'Finance & Expenses', 'Spending and open finance items'],
  ['commerce', 'Commerce & Purchasing', 'Pending purchases and connected stores'],
  ['document_intelligence', 'Document Intelligence', 'Formal document reviews'],
  ['recent_updates', 'Updates & Outputs', 'Work finished in the last 48 hours'],
  ['jira', 'Jira', 'Issues from one project'],
  ['jobnimbus', 'JobNimbus', 'Jobs from one board'],
  ['slack', 'Slack', 'Messages from one channel'],
  ['github', 'GitHub', 'Activity from one repository'],
  ['mailchimp', 'Mailchimp', 'Your audience connection'],
  ['website_posts', 'Upcoming Website Posts', 'Posts scheduled on your websites'],
  ['blog', 'Quorvin Blog', 'Product news and practical guides'],
]

/**
 * Quick templates by key, which is also the value that a request sends as quick_template. Each
 * entry in modules must be a key from MODULES, and its order is the order in selected_modules.
 * 'basic' has to stay: it is both the starting layout and the recommended default, and without it
 * those layouts would have no modules. An empty list is allowed here, although saving a layout by
 * hand refuses one, so 'none' is a way to get a page without modules.
 */
export const TEMPLATES: Record<string, { label: string; description: string; modules: string[] }> =
  {
    basic: {
      label: 'Basic',
      description: 'Email, calendar, tasks, and customers',
      modules: [
        'email',
        'calendar',
        'daily_tasks',
        'service_requests',
        'lead_tracker',
        'sales',
        'files',
        'recent_activity',
        'plans',
      ],
    },
    simple_updates: {
      label: 'Simple updates',
      description: 'What’s new, and not much else',
      modules: ['recent_updates', 'recent_activity', 'news'],
    },
    keep_me_on_time: {
      label: 'Keep me on time',
      description: 'Calendar, reminders, and tasks',
      modules: ['calendar', 'reminders', 'daily_tasks'],
    },
    here_to_work: {
      label: 'I am here to work',
      description: 'Requests, leads, sales, and operations',
      modules: ['service_requests', 'lead_tracker', 'sales', 'executive_operations', 'finance'],
    },
    none: { label: 'Greeting only', description: 'A clean page to start from', modules: [] },
    quick_actions: {
      label: 'Quick actions',
      description: 'Common requests, one click away',
      modules: [],
    },
  }

/** Creates sample data for those sections of the dashboard that no feature provides. */
export const createSampleDashboardSections = () => ({
  capabilities: {
    image_generation: true,
    video_generation: true,
    office_file_generation: true,
    full_document_review: true,
    document_comparison: true,
  },
  announcement: null,
  completion: null,
  news: [
    {
      headline: 'Shingle prices fall for the second month',
      source: 'Roofers Weekly',
      category: 'Business',
      source_url: '/news/shingle-prices',
    },
    {
      headline: 'Port Alder speeds up building permits',
      source: 'Port Alder Post',
      category: 'Local',
      source_url: '/news/building-permits',
    },
  ],
  marketing: {
    campaigns: { active: 1, planning: 2, total: 3 },
    newsletters: { active_programs: 1, needs_attention: 1 },
    website_chats: { active: 2, quote_requests: 1 },
    actions: { campaigns: true, newsletters: true, website_manager: true, website_chats: true },
  },
  blog_posts: [
    {
      slug: 'quotes-that-answer-themselves',
      title: 'Quotes that answer themselves',
      url: '/blog',
      excerpt: 'How a crew of five stopped chasing signatures.',
      reading_time_minutes: 4,
    },
  ],
  recent_updates: [
    {
      key: 'output-1',
      label: 'Material order for Harbor Street',
      detail: 'Generated file',
      latest_at: dateTimeFromNow(-1, '17:20'),
      url: '',
      panel: 'files',
      resource_id: null,
    },
  ],
})

/**
 * The key contains the day on which the briefing was created. A request to dismiss it must send
 * the same key, so one meant for another day's briefing leaves this one showing. dashboard.ts
 * creates its briefing once and keeps it, so the key and the texts don't move on at midnight while
 * that world lives.
 */
export const createSampleBriefing = () => ({
  key: `briefing-${dateFromNow(0)}`,
  dismissed: false,
  title: 'Today’s briefing',
  intro: `${harborStreet.name} needs a decision today. Its quote expires in three days.`,
  items: [
    { title: `Call ${whitfield.name}`, reason: 'She opened the quote twice yesterday.' },
    {
      title: `Water at ${milton.company}`,
      reason: 'The old gutter overflows over the loading door.',
    },
    {
      title: `Flashing from ${alder.company}`,
      reason: 'Order before noon for delivery on Thursday.',
    },
  ],
  generated_at: dateTimeFromNow(0, '06:30'),
  action_prompt: 'Which quotes are open, and what comes first today?',
})
