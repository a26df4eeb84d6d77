import { CUSTOMERS, JOBS, PEOPLE, SUPPLIERS } from '../../company/company.ts'
import { dateFromNow, dateAndTime, daysFromNow } from '../../company/dates.ts'
import { MAILBOXES } from '../integrations/sample.ts'

const [harborStreet, bakery, oakLane] = JOBS
const [whitfield, milton, dunmore] = CUSTOMERS
const [alder, northyard] = SUPPLIERS
const [, tom] = PEOPLE
const [office, estimates] = MAILBOXES

/** What the dashboard can show, with the words of its settings. */
export const MODULES: [key: string, label: string, description: string][] = [
  ['email', 'Email & Priority', 'Messages that matter, and the latest inbox checks'],
  ['calendar', 'Calendar & Reminders', 'What is next in one of your calendars'],
  ['daily_tasks', 'Today’s Focus', 'Tasks due today and overdue'],
  ['reminders', 'Reminders', 'Upcoming reminders in a module of their own'],
  ['quick_actions', 'Quick Actions', 'Common ways to begin a conversation'],
  ['recent_activity', 'Recent Activity', 'Your latest conversations and files'],
  ['files', 'Files & Documents', 'Recent files, and new ones to create'],
  ['news', 'News', 'Headlines from your briefing'],
  ['goals', 'Goals', 'Progress towards what you have set'],
  ['plans', 'Recent Plans', 'Plans that changed lately'],
  ['routines', 'Routines', 'Results, and Run Now shortcuts'],
  ['service_requests', 'Service Requests', 'Unread requests from every channel'],
  ['contacts_crm', 'Contacts & CRM', 'Contact search and CRM connections'],
  ['sales', 'Sales Pipeline', 'Quotes, estimates and clients'],
  ['sales_performance', 'Sales Performance', 'This month’s sales beside the target'],
  ['lead_tracker', 'Lead Tracker', 'Open leads and their next step'],
  ['market_intelligence', 'Market Intelligence', 'Lead lists and research'],
  ['executive_operations', 'Executive Operations', 'Projects, requests, meetings and hours'],
  ['marketing', 'Marketing & Audience', 'Campaigns, newsletters and website chats'],
  ['finance', 'Finance & Expenses', 'Spending and open finance items'],
  ['commerce', 'Commerce & Purchasing', 'Purchases that wait, and connected stores'],
  ['document_intelligence', 'Document Intelligence', 'Formal document reviews'],
  ['recent_updates', 'Updates & Outputs', 'What was finished in the last 48 hours'],
  ['jira', 'Jira', 'Issues of one project'],
  ['jobnimbus', 'JobNimbus', 'Jobs of one board'],
  ['slack', 'Slack', 'Messages of one channel'],
  ['github', 'GitHub', 'Activity of one repository'],
  ['mailchimp', 'Mailchimp', 'The connection to your audience'],
  ['website_posts', 'Upcoming Website Posts', 'What is scheduled on your websites'],
  ['blog', 'Quorvin Blog', 'Product news and practical guides'],
]

export const TEMPLATES: Record<string, { label: string; description: string; modules: string[] }> =
  {
    basic: {
      label: 'Basic',
      description: 'Mail, calendar, tasks and customers',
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
      description: 'What is new, and little else',
      modules: ['recent_updates', 'recent_activity', 'news'],
    },
    keep_me_on_time: {
      label: 'Keep me on time',
      description: 'Calendar, reminders and tasks',
      modules: ['calendar', 'reminders', 'daily_tasks'],
    },
    here_to_work: {
      label: 'I am here to work',
      description: 'Requests, leads, sales and operations',
      modules: ['service_requests', 'lead_tracker', 'sales', 'executive_operations', 'finance'],
    },
    none: { label: 'Greeting only', description: 'A clear page to begin with', modules: [] },
    quick_actions: {
      label: 'Quick actions',
      description: 'Common requests, one press away',
      modules: [],
    },
  }

/** Sections that no feature keeps records for yet, dated from when the world is made. */
export const sampleSections = () => ({
  capabilities: {
    image_generation: true,
    video_generation: true,
    office_file_generation: true,
    full_document_review: true,
    document_comparison: true,
  },
  announcement: null,
  completion: null,
  reminders: [
    { id: 1, message: 'Take the harness to the inspection', display_time: at(1, '08:00') },
    { id: 2, message: `Call ${whitfield.name} about the colour`, display_time: at(2, '10:30') },
  ],
  news: [
    {
      headline: 'Shingle prices fall for the second month',
      source: 'Roofers Weekly',
      category: 'Business',
      source_url: 'https://roofersweekly.example/prices',
    },
    {
      headline: 'Port Alder speeds up building permits',
      source: 'Port Alder Post',
      category: 'Local',
      source_url: 'https://portalder.example/permits',
    },
  ],
  market_intelligence: {
    lead_searches: [
      {
        id: 1,
        title: 'Property managers in Port Alder',
        rows_found: 42,
        results_enriched: 18,
        updated_at: daysFromNow(-2, '15:10'),
      },
    ],
    competitor_searches: [
      {
        id: 2,
        title: 'Roofers within 20 miles',
        rows_found: 11,
        updated_at: daysFromNow(-9, '11:00'),
      },
    ],
    research_documents: [
      {
        id: 3,
        kind: 'location_report',
        thread_id: null,
        title: 'A second yard in Northbay',
        detail: 'Location report',
        updated_at: daysFromNow(-14, '16:45'),
      },
    ],
  },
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
      latest_at: daysFromNow(-1, '17:20'),
      url: '',
      panel: 'files',
      resource_id: null,
    },
  ],
})

const at = (days: number, time: string) => dateAndTime(daysFromNow(days, time))

export const sampleBriefing = () => ({
  key: `briefing-${dateFromNow(0)}`,
  dismissed: false,
  title: 'Today’s briefing',
  intro: `${harborStreet.name} is the one to decide today: its quote runs out in three days.`,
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
  generated_at: daysFromNow(0, '06:30'),
  action_prompt: 'Which quotes are open, and what comes first today?',
})

/** What the monitoring of two inboxes has found; one of them wasn't checked for a while. */
export const sampleEmail = () => ({
  section: {
    connections: [office, estimates].map((box) => ({
      uuid: box?.uuid,
      label: box?.label,
      email_address: box?.email_address,
    })),
    runs: [
      {
        uuid: '0b6a1c52-7a40-4d6e-9f0e-2d7b1f6a1901',
        connection_uuid: office?.uuid,
        checked_at_iso: daysFromNow(0, '07:05'),
        is_search: false,
        scope_label: 'Morning review',
        summary: {
          fetched: 24,
          unread: 9,
          matched_unread: null,
          priority: 1,
          useful: 3,
          has_more: false,
        },
        items: [
          {
            id: 1,
            from: whitfield.name,
            subject: 'One more question about the roof',
            category: 'priority',
          },
          { id: 2, from: northyard.name, subject: 'Winter price list', category: 'useful' },
        ],
      },
    ],
    error: '',
  },
  items: [
    {
      id: 1,
      from: whitfield.name,
      subject: 'One more question about the roof',
      excerpt: 'Would slate grey still be possible? I would sign this week.',
      occurred_at: daysFromNow(0, '06:40'),
      reasons: ['Priority Watch: Harbor Street'],
      account_labels: ['Office'],
      urgent: true,
      source_url: 'https://mail.google.com/mail/u/0/#inbox/1',
    },
    {
      id: 2,
      from: milton.name,
      subject: 'Water over the loading door',
      excerpt: 'It came in again last night. Can Tom have a look today?',
      occurred_at: daysFromNow(-1, '21:50'),
      reasons: ['Service request'],
      account_labels: ['Office'],
      urgent: true,
      request_type: 'support',
    },
    {
      id: 3,
      from: dunmore.name,
      subject: 'Gutters for the parish hall',
      excerpt: '',
      occurred_at: daysFromNow(-1, '08:10'),
      reasons: ['Priority Watch: quotes'],
      account_labels: ['Estimates'],
      urgent: false,
    },
    {
      id: 4,
      from: alder.name,
      subject: 'Your order is ready',
      excerpt: 'Two pallets wait at the gate until Friday.',
      occurred_at: daysFromNow(-2, '15:30'),
      reasons: ['Priority Watch: suppliers'],
      account_labels: ['Office'],
      urgent: false,
    },
  ],
  accounts: [
    {
      uuid: office?.uuid,
      watch_count: 3,
      state: 'current',
      message: 'Checked every 15 minutes.',
      last_checked_at: daysFromNow(0, '07:05'),
    },
    {
      uuid: estimates?.uuid,
      watch_count: 1,
      state: 'stale',
      message: 'The last check was more than a day ago.',
      last_checked_at: daysFromNow(-2, '18:20'),
    },
  ],
})

interface Widget {
  source_label: string
  sources: string[]
  items: { title: string; status?: string; assignee?: string; detail?: string; url?: string }[]
}

/** What outside tools have, by their keys. */
export const WIDGETS: Record<string, Widget | undefined> = {
  slack: {
    source_label: 'Channel',
    sources: ['#crew', '#office', '#suppliers'],
    items: [
      {
        title: 'Ladder is back in the van',
        assignee: tom.name,
        url: 'https://brightwater.slack.example/1',
      },
      { title: 'Who takes the trailer tomorrow?', detail: '3 replies' },
    ],
  },
  jobnimbus: {
    source_label: 'Board',
    sources: ['Jobs', 'Repairs'],
    items: [
      { title: harborStreet.name, status: 'Quoted' },
      { title: bakery.name, status: 'Quoted' },
      { title: oakLane.name, status: 'Scheduled', assignee: tom.name },
    ],
  },
}
