import type { Lead } from '../../panels/lead-tracker/index.ts'

/** The dashboard's record. Each section is versioned by the service and comes by itself. */
export interface Sections {
  preferences: Preferences
  capabilities: Capabilities
  briefing: Briefing
  background_research: ResearchJob[]
  announcement: { message: string }
  completion: { message: string; link_type: string }

  calendar: CalendarSection
  reminders: { id: number; message: string; display_time: string }[]
  email: EmailSection
  tasks: { id: number; title: string; priority: string; due_date: string }[]
  task_summary: { open_due: number; due_today: number; overdue: number }
  files: StoredFile[]
  recent_activity: {
    threads: { id: number; title: string; updated_at: string }[]
    uploads: StoredFile[]
    outputs: StoredFile[]
  }
  news: { headline: string; source: string; category: string; source_url: string }[]
  goals: { items: Goal[] }
  plans: RecentPlan[]

  routines: {
    /** Routines may be pinned here. */
    eligible: boolean
    available: PinnableRoutine[]
    pinned: PinnedRoutine[]
    findings: RoutineFinding[]
  }
  service_requests: ServiceRequests
  contacts_crm: {
    stats: { total: number; lead: number; client: number }
    crm_connections: { key: string; name: string; status: string; scope: string }[]
    can_search_staff: boolean
  }
  sales: {
    quote_requests: number
    contact_leads: number
    contact_clients: number
    quotes: SalesQuote[]
    documents: SalesDocument[]
    actions: Actions
  }
  sales_performance: { eligible: boolean; current_month: string; observed_at: string }
  lead_tracker: LeadSection
  market_intelligence: {
    lead_searches: MarketSearch[]
    competitor_searches: MarketSearch[]
    research_documents: ResearchDocument[]
  }

  executive_operations: {
    projects: { active: number; due_soon: number; on_hold: number }
    service_requests: { open: number; unread: number }
    meetings: { total: number; latest: Meeting | null }
    time: { hours_7_days: number }
    client_companies: number
    actions: Actions
  }
  marketing: {
    campaigns: { active: number; planning: number; total: number }
    newsletters: { active_programs: number; needs_attention: number }
    website_chats: { active: number; quote_requests: number }
    actions: Actions
  }
  finance: {
    expenses: {
      month_expenses: number
      month_income: number
      needs_review: number
      top_categories: { name: string; total: number }[]
    }
    finance_attention: { open: number; failed_or_uncertain: number; latest_title: string }
    actions: Actions
  }
  commerce: {
    purchasing: { pending: number; urgent: number; estimated_total: number }
    connected_vendors: Vendor[]
    actions: Actions
  }

  document_intelligence: { reviews: FormalReview[]; actions: Actions }
  recent_updates: RecentUpdate[]
  integration_widgets: Record<string, { name?: string; status?: string } | undefined>
  website_posts: { posts: WebsitePost[] }
  blog_posts: BlogArticle[]
}

export type SectionName = keyof Sections

/** Which tools this user may open. */
export type Actions = Readonly<Record<string, boolean | undefined>>

export interface Preferences {
  /** The modules of wide screens, in their order. */
  selected_modules: string[]
  /** Those of narrow ones; null for the same. */
  mobile_selected_modules: string[] | null
  available_modules: { key: string; label: string; description: string }[]
  layout_columns: number
  mobile_layout: string
  desktop_greeting: string
  mobile_greeting: string
  calendar_horizon_weeks: number
  calendar_horizon_options: number[]
  pinned_routine_ids: number[]
  max_pinned_routines: number
  custom_presets: { id: number | string; name: string }[]
  active_preset_id: number | string | null
  max_custom_presets: number
  quick_templates: { key: string; label: string; description: string }[]
  active_template_key: string
  /** The service can keep choices. */
  storage_ready: boolean
}

export interface Capabilities {
  image_generation: boolean
  video_generation: boolean
  office_file_generation: boolean
  full_document_review: boolean
  document_comparison: boolean
}

export interface Briefing {
  key: string
  dismissed: boolean
  title: string
  intro: string
  items: { title: string; reason?: string }[]
  generated_at: string
  /** Asks the assistant for all of it. */
  action_prompt: string
}

export interface ResearchJob {
  operation_uuid: string
  thread_id?: number | null
  thread_title?: string | null
  status?: string
  stage?: string
  eta?: { minimum_minutes?: number; maximum_minutes?: number } | null
  last_activity_at?: string | null
  cancel_requested?: boolean
  cancel_summary_requested?: boolean
  cancellation_phase?: string | null
}

export interface CalendarSource {
  key: string
  calendar_name: string
  account_label: string
  provider_label: string
}

export interface CalendarView {
  events: { id: number | string; title: string; display_time: string }[]
  snapshot: CalendarSnapshot | null
  error: string | null
}

export interface CalendarSnapshot {
  synced_at?: string | null
  complete?: boolean
  display_limited?: boolean
  next_scheduled_at?: string | null
}

export interface CalendarSection extends CalendarView {
  sources: CalendarSource[]
  selected_source: CalendarSource | null
}

export interface EmailSection {
  runs: EmailCheckRun[]
  connections: { uuid: string; label: string; email_address: string }[]
  error: string
}

/** A saved review of an inbox, or a search in it. */
export interface EmailCheckRun {
  uuid: string
  connection_uuid: string
  checked_at_iso?: string | null
  checked_at?: string | null
  is_search?: boolean
  scope_label?: string | null
  summary?: {
    fetched?: number
    unread?: number | null
    matched_unread?: number | null
    priority?: number
    useful?: number
    has_more?: boolean
  }
  items?: { id: number | string; from: string; subject: string; category?: string }[]
}

export interface StoredFile {
  id: number
  name: string
  origin?: string
  created_at: string
  preview_url: string
}

export interface Goal {
  id: number
  title: string
  tracking_type?: string
  text_current?: string | null
  text_target?: string | null
  current?: number | string | null
  start?: number | string | null
  target?: number | string | null
  unit?: string | null
}

interface RecentPlan {
  id: number
  name: string
  plan_type: string
  status: string
  latest_change_label: string
  updated_at: string
}

export interface PinnableRoutine {
  id: number
  name: string
  status: string
}

export interface PinnedRoutine extends PinnableRoutine {
  trigger_type: string
}

export interface RoutineFinding {
  id: number
  routine_id: number
  routine_name: string
  is_today?: boolean
  summary?: string | null
  run_status?: string | null
  error_message?: string | null
}

export interface ServiceRequests {
  error: string
  eligible: boolean
  unread: number
  new_today: number
  open: number
  unread_by_channel: Record<string, number>
  recent_unread: {
    id: number
    request_type: string
    channel: string
    name: string
    display_time: string
    received_at: string
  }[]
}

interface SalesQuote {
  id: number
  client_name: string
  subject: string
  status: string
  priority: string
  amount: number | string | null
}

interface SalesDocument {
  id: number
  name: string
  type: string
  status: string
  total_amount: number | string | null
  company_id: number
}

export interface DashboardLead extends Lead {
  assigned_to_name?: string | null
  source?: string | null
  next_action?: string | null
}

export interface LeadSection {
  /** The user may see the company's leads, not only their own. */
  team: boolean
  open: number
  needs_attention: number
  recent: DashboardLead[]
}

interface MarketSearch {
  id: number
  title: string
  rows_found: number
  results_enriched?: number
  updated_at: string
}

export interface ResearchDocument {
  id: number
  kind: string
  thread_id?: number | null
  title: string
  detail: string
  updated_at: string
}

interface Meeting {
  title: string
  status: string
  meeting_date: string
}

interface Vendor {
  vendor_key?: string
  name: string
  needs_attention?: boolean
  last_synced_at?: string | null
}

interface FormalReview {
  id: number
  name: string
  status: string
  risk: string
  findings: number
  reviewed_at: string
}

export interface RecentUpdate {
  key: string
  label: string
  detail: string
  latest_at: string
  url: string
  /** What it leads to where it has no address, as panels are called on the dashboard. */
  panel: string
  resource_id: number | string | null
}

interface WebsitePost {
  id: number
  title: string
  site_name: string
  scheduled_date: string
  status: string
}

interface BlogArticle {
  slug: string
  title: string
  url: string
  excerpt: string
  reading_time_minutes: number
}

const NONE: Actions = {}

/** What stands in for whatever the service leaves out. */
const BLANK: Sections = {
  preferences: {
    selected_modules: [],
    mobile_selected_modules: null,
    available_modules: [],
    layout_columns: 3,
    mobile_layout: 'compact',
    desktop_greeting: 'full',
    mobile_greeting: 'full',
    calendar_horizon_weeks: 1,
    calendar_horizon_options: [],
    pinned_routine_ids: [],
    max_pinned_routines: 0,
    custom_presets: [],
    active_preset_id: null,
    max_custom_presets: 0,
    quick_templates: [],
    active_template_key: '',
    storage_ready: false,
  },
  capabilities: {
    image_generation: false,
    video_generation: false,
    office_file_generation: false,
    full_document_review: false,
    document_comparison: false,
  },
  briefing: {
    key: '',
    dismissed: false,
    title: '',
    intro: '',
    items: [],
    generated_at: '',
    action_prompt: '',
  },
  background_research: [],
  announcement: { message: '' },
  completion: { message: '', link_type: '' },
  calendar: { sources: [], selected_source: null, events: [], snapshot: null, error: null },
  reminders: [],
  email: { runs: [], connections: [], error: '' },
  tasks: [],
  task_summary: { open_due: 0, due_today: 0, overdue: 0 },
  files: [],
  recent_activity: { threads: [], uploads: [], outputs: [] },
  news: [],
  goals: { items: [] },
  plans: [],
  routines: { eligible: false, available: [], pinned: [], findings: [] },
  service_requests: {
    error: '',
    eligible: false,
    unread: 0,
    new_today: 0,
    open: 0,
    unread_by_channel: {},
    recent_unread: [],
  },
  contacts_crm: {
    stats: { total: 0, lead: 0, client: 0 },
    crm_connections: [],
    can_search_staff: false,
  },
  sales: {
    quote_requests: 0,
    contact_leads: 0,
    contact_clients: 0,
    quotes: [],
    documents: [],
    actions: NONE,
  },
  sales_performance: { eligible: false, current_month: '', observed_at: '' },
  lead_tracker: { team: false, open: 0, needs_attention: 0, recent: [] },
  market_intelligence: { lead_searches: [], competitor_searches: [], research_documents: [] },
  executive_operations: {
    projects: { active: 0, due_soon: 0, on_hold: 0 },
    service_requests: { open: 0, unread: 0 },
    meetings: { total: 0, latest: null },
    time: { hours_7_days: 0 },
    client_companies: 0,
    actions: NONE,
  },
  marketing: {
    campaigns: { active: 0, planning: 0, total: 0 },
    newsletters: { active_programs: 0, needs_attention: 0 },
    website_chats: { active: 0, quote_requests: 0 },
    actions: NONE,
  },
  finance: {
    expenses: { month_expenses: 0, month_income: 0, needs_review: 0, top_categories: [] },
    finance_attention: { open: 0, failed_or_uncertain: 0, latest_title: '' },
    actions: NONE,
  },
  commerce: {
    purchasing: { pending: 0, urgent: 0, estimated_total: 0 },
    connected_vendors: [],
    actions: NONE,
  },
  document_intelligence: { reviews: [], actions: NONE },
  recent_updates: [],
  integration_widgets: {},
  website_posts: { posts: [] },
  blog_posts: [],
}

/** The same record gives the same section, so that whoever compares them sees no news. */
const read = new WeakMap<object, unknown>()

/** A section without gaps: what is missing or unreadable in it is empty. */
export function readSection<Name extends SectionName>(
  sections: Partial<Sections> | null,
  name: Name,
): Sections[Name] {
  const sent: unknown = sections?.[name]
  if (typeof sent !== 'object' || sent === null) return BLANK[name]
  const known = read.get(sent) ?? fillIn(BLANK[name], sent)
  read.set(sent, known)
  return known as Sections[Name]
}

function fillIn(blank: unknown, sent: unknown): unknown {
  if (Array.isArray(blank)) return Array.isArray(sent) ? sent.filter((it) => it != null) : blank
  if (typeof blank === 'number') return Number.isFinite(Number(sent)) ? Number(sent) : blank
  if (typeof blank !== 'object' || blank === null) return sent ?? blank
  if (typeof sent !== 'object' || sent === null) return blank
  const parts = Object.entries(blank).map(([name, part]) => [
    name,
    fillIn(part, (sent as Record<string, unknown>)[name]),
  ])
  return { ...sent, ...Object.fromEntries(parts) } as unknown
}
