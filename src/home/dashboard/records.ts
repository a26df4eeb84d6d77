import { leadFields } from '../../panels/lead-tracker/index.ts'
import {
  anyId,
  dictionary,
  flag,
  id,
  idAsIs,
  list,
  optional,
  number,
  withDefault,
  type Read,
  object,
  text,
  textId,
} from '../../lib/read.ts'

const readPreferences = object({
  /** Modules of the desktop layout, in order. */
  selected_modules: list(text),
  /** Modules of the mobile layout, in order. Null if they are the same as on desktop. */
  mobile_selected_modules: optional(list(text)),
  available_modules: list(object({ key: textId, label: text, description: text })),
  layout_columns: withDefault(number, 3),
  mobile_layout: withDefault(text, 'compact'),
  desktop_greeting: withDefault(text, 'full'),
  mobile_greeting: withDefault(text, 'full'),
  calendar_horizon_weeks: withDefault(number, 1),
  calendar_horizon_options: list(number),
  pinned_routine_ids: list(id),
  max_pinned_routines: number,
  custom_presets: list(object({ id: idAsIs, name: text })),
  active_preset_id: optional(anyId),
  max_custom_presets: number,
  quick_templates: list(object({ key: textId, label: text, description: text })),
  active_template_key: text,
  /** False while the service can't save the user's dashboard preferences. */
  storage_ready: flag,
})

const readCapabilities = object({
  image_generation: flag,
  video_generation: flag,
  office_file_generation: flag,
  full_document_review: flag,
  document_comparison: flag,
})

const readBriefing = object({
  key: text,
  dismissed: flag,
  title: text,
  intro: text,
  items: list(object({ title: text, reason: text })),
  generated_at: text,
  /** Message that asks the assistant for the full briefing. */
  action_prompt: text,
})

export const readResearchJob = object({
  operation_uuid: textId,
  thread_id: optional(id),
  thread_title: text,
  status: text,
  stage: text,
  eta: object({ minimum_minutes: number, maximum_minutes: number }),
  last_activity_at: text,
  cancel_requested: flag,
  cancel_summary_requested: withDefault(flag, true),
  cancellation_phase: text,
})

export const readCalendarSource = object({
  key: textId,
  calendar_name: text,
  account_label: text,
  provider_label: text,
})

const readSnapshot = object({
  synced_at: text,
  complete: withDefault(flag, true),
  display_limited: flag,
  next_scheduled_at: text,
})

const CALENDAR_VIEW_FIELDS = {
  events: list(object({ id: anyId, title: text, display_time: text })),
  snapshot: optional(readSnapshot),
  error: optional(text),
}

export const readCalendarView = object(CALENDAR_VIEW_FIELDS)

/** The saved result of an inbox check or of a search in an inbox: counts and a list of emails. */
export const readEmailCheckRun = object({
  uuid: textId,
  connection_uuid: text,
  checked_at_iso: text,
  checked_at: text,
  is_search: flag,
  scope_label: text,
  summary: object({
    fetched: number,
    unread: optional(number),
    matched_unread: optional(number),
    priority: number,
    useful: number,
    has_more: flag,
  }),
  items: list(object({ id: anyId, from: text, subject: text, category: text })),
})

const readInbox = object({ uuid: textId, label: text, email_address: text })

/**
 * Email data that the email module loads itself. It can be newer than the dashboard's email
 * section, but may be incomplete.
 */
export const readEmailUpdate = object({
  runs: optional(list(readEmailCheckRun)),
  connections: optional(list(readInbox)),
  error: optional(text),
})

const readStoredFile = object({
  id,
  name: text,
  origin: text,
  created_at: text,
  preview_url: text,
})

const readGoal = object({
  id,
  title: text,
  tracking_type: text,
  text_current: text,
  text_target: text,
  current: optional(number),
  start: optional(number),
  target: optional(number),
  unit: text,
})

const ROUTINE_FIELDS = { id, name: text, status: text }

const readFinding = object({
  id,
  routine_id: id,
  routine_name: text,
  is_today: flag,
  summary: text,
  run_status: text,
  error_message: text,
})

const readLead = object({
  ...leadFields,
  assigned_to_name: text,
  source: text,
  next_action: text,
})

export const readLeadSection = object({
  /** True if the user can see the company's leads, not only their own. */
  team: flag,
  open: number,
  needs_attention: number,
  recent: list(readLead),
})

const readMarketSearch = object({
  id,
  title: text,
  rows_found: number,
  results_enriched: number,
  updated_at: text,
})

const readResearchDocument = object({
  id: anyId,
  kind: text,
  thread_id: optional(id),
  title: text,
  detail: text,
  updated_at: text,
})

const readUpdate = object({
  key: text,
  label: text,
  detail: text,
  latest_at: text,
  url: text,
  /** Panel that opens if the update has no URL. This is the dashboard's own name for the panel. */
  panel: text,
  resource_id: optional(id),
})

/** Reads which tools the user can open: true for each of them, by the tool's name. */
const readActions = dictionary(flag)

/** The dashboard's sections. Each has its own version and can be loaded separately. */
const SECTIONS = {
  preferences: readPreferences,
  capabilities: readCapabilities,
  briefing: readBriefing,
  background_research: list(readResearchJob),
  announcement: object({ message: text }),
  completion: object({ message: text, link_type: text }),

  calendar: object({
    sources: list(readCalendarSource),
    selected_source: optional(readCalendarSource),
    ...CALENDAR_VIEW_FIELDS,
  }),
  reminders: list(object({ id: anyId, message: text, display_time: text })),
  email: object({ runs: list(readEmailCheckRun), connections: list(readInbox), error: text }),
  tasks: list(object({ id: anyId, title: text, priority: text, due_date: text })),
  task_summary: object({ open_due: number, due_today: number, overdue: number }),
  files: list(readStoredFile),
  recent_activity: object({
    threads: list(object({ id, title: text, updated_at: text })),
    uploads: list(readStoredFile),
    outputs: list(readStoredFile),
  }),
  news: list(object({ headline: text, source: text, category: text, source_url: text })),
  goals: object({ items: list(readGoal) }),
  plans: list(
    object({
      id,
      name: text,
      plan_type: text,
      status: text,
      latest_change_label: text,
      updated_at: text,
    }),
  ),

  routines: object({
    /** True if the user can pin routines to the dashboard. */
    eligible: flag,
    available: list(object(ROUTINE_FIELDS)),
    pinned: list(object({ ...ROUTINE_FIELDS, trigger_type: text })),
    findings: list(readFinding),
  }),
  service_requests: object({
    error: text,
    eligible: flag,
    unread: number,
    new_today: number,
    open: number,
    unread_by_channel: dictionary(number),
    recent_unread: list(
      object({
        id,
        request_type: text,
        channel: text,
        name: text,
        display_time: text,
        received_at: text,
      }),
    ),
  }),
  contacts_crm: object({
    stats: object({ total: number, lead: number, client: number }),
    crm_connections: list(object({ key: text, name: text, status: text, scope: text })),
    can_search_staff: flag,
  }),
  sales: object({
    quote_requests: number,
    contact_leads: number,
    contact_clients: number,
    quotes: list(
      object({
        id,
        client_name: text,
        subject: text,
        status: text,
        priority: text,
        amount: optional(number),
      }),
    ),
    documents: list(
      object({
        id,
        name: text,
        type: text,
        status: text,
        total_amount: optional(number),
        company_id: optional(id),
      }),
    ),
    actions: readActions,
  }),
  sales_performance: object({ eligible: flag, current_month: text }),
  lead_tracker: readLeadSection,
  market_intelligence: object({
    lead_searches: list(readMarketSearch),
    competitor_searches: list(readMarketSearch),
    research_documents: list(readResearchDocument),
  }),

  executive_operations: object({
    projects: object({ active: number, due_soon: number, on_hold: number }),
    service_requests: object({ open: number, unread: number }),
    meetings: object({
      total: number,
      latest: optional(object({ title: text, status: text, meeting_date: text })),
    }),
    time: object({ hours_7_days: number }),
    client_companies: number,
    actions: readActions,
  }),
  marketing: object({
    campaigns: object({ active: number, planning: number, total: number }),
    newsletters: object({ active_programs: number, needs_attention: number }),
    website_chats: object({ active: number, quote_requests: number }),
    actions: readActions,
  }),
  finance: object({
    expenses: object({
      month_expenses: number,
      month_income: number,
      needs_review: number,
      top_categories: list(object({ name: text, total: number })),
    }),
    finance_attention: object({ open: number, failed_or_uncertain: number, latest_title: text }),
    actions: readActions,
  }),
  commerce: object({
    purchasing: object({ pending: number, urgent: number, estimated_total: number }),
    connected_vendors: list(
      object({ vendor_key: text, name: text, needs_attention: flag, last_synced_at: text }),
    ),
    actions: readActions,
  }),

  document_intelligence: object({
    reviews: list(
      object({ id, name: text, status: text, risk: text, findings: number, reviewed_at: text }),
    ),
    actions: readActions,
  }),
  recent_updates: list(readUpdate),
  integration_widgets: dictionary(object({ name: text, status: text })),
  website_posts: object({
    posts: list(
      object({ id: anyId, title: text, site_name: text, scheduled_date: text, status: text }),
    ),
  }),
  blog_posts: list(
    object({ slug: text, title: text, url: text, excerpt: text, reading_time_minutes: number }),
  ),
}

export type Sections = { [Name in keyof typeof SECTIONS]: Read<(typeof SECTIONS)[Name]> }
export type SectionName = keyof Sections

/**
 * The dashboard's sections as sent by the service. Use `getDashboardSection` to read them, because
 * values can be missing or invalid.
 */
export type RawSections = { readonly [Name in SectionName]?: unknown }

export type Preferences = Read<typeof readPreferences>
export type Capabilities = Read<typeof readCapabilities>
export type ResearchJob = Read<typeof readResearchJob>
export type CalendarSource = Read<typeof readCalendarSource>
export type CalendarSnapshot = Read<typeof readSnapshot>
export type CalendarView = Read<typeof readCalendarView>
export type EmailSection = Sections['email']
export type EmailCheckRun = Read<typeof readEmailCheckRun>
export type StoredFile = Read<typeof readStoredFile>
export type Goal = Read<typeof readGoal>
export type PinnableRoutine = Sections['routines']['available'][number]
export type PinnedRoutine = Sections['routines']['pinned'][number]
export type RoutineFinding = Read<typeof readFinding>
export type ServiceRequests = Sections['service_requests']
export type DashboardLead = Read<typeof readLead>
export type LeadSourceLink = DashboardLead['sources'][number]
export type ResearchDocument = Read<typeof readResearchDocument>
export type RecentUpdate = Read<typeof readUpdate>
export type Actions = Read<typeof readActions>

/** Default data for each section of the dashboard, used if the service hasn't sent the section. */
const DEFAULT_SECTIONS = Object.fromEntries(
  Object.entries(SECTIONS).map(([name, read]) => [name, read(undefined)]),
) as Sections

/**
 * Cache of parsed sections. The same raw data always returns the same object, so that components
 * don't re-render.
 */
const parsedSections = new WeakMap<object, unknown>()

/**
 * Returns a section of the dashboard. Empty values replace everything that is missing or invalid.
 */
export function getDashboardSection<Name extends SectionName>(
  sections: RawSections | null,
  name: Name,
): Sections[Name] {
  const rawSection = sections?.[name]
  if (typeof rawSection !== 'object' || rawSection === null) return DEFAULT_SECTIONS[name]
  const section = parsedSections.get(rawSection) ?? SECTIONS[name](rawSection)
  parsedSections.set(rawSection, section)
  return section as Sections[Name]
}
