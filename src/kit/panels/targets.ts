import type { PanelId } from '../../lib/panels.ts'

/**
 * What each panel can be opened on. `host.open('plans', { focusPlanId: 3 })` is checked against
 * this; a panel that isn't listed opens on nothing.
 */
export interface PanelTargets {
  profile: {
    initialTab: string
    initialSection: string | null
    /** What came of the sign-in at a provider that leads here. */
    initialStatus: StatusNotice | null
  }
  company_view: { companyId: CompanyRef | null; backTo: 'list' | null }
  company_edit: {
    companyId: CompanyRef | 'new' | null
    initialTab: string
    initialDocumentId: number | null
    initialTemplateAction: string | null
    backTo: 'list' | 'view' | 'my' | null
  }
  project_view: { projectId: number | null; backTo: 'list' | null }
  project_edit: { projectId: number | 'new' | null; backTo: 'list' | 'view' | null }
  projects: { mode: 'all' | 'mine' }
  contact_view: { contactId: number | null; backTo: 'list' | null }
  contact_edit: { contactId: number | 'new' | null; backTo: 'list' | 'view' | null }
  website_conversation: { conversationId: number | null; backTo: 'list' | null }
  /** Screens about one site need `initialSite`; without it the list of sites stands in their place. */
  website_manager: { initialScreen: WebsiteScreen; initialSite: WordPressSite | null }
  blogs: { backTo: 'website' | null }
  blog_add_site: { backTo: SitesOrigin | null }
  blog_edit_site: { siteId: number | string | null; backTo: SitesOrigin | null }
  blog_posts: { site: WordPressSite | null; backTo: 'blog' | null }
  blog_add_post: {
    siteId: number | string | null
    siteName: string | null
    backTo: PostsOrigin | null
  }
  blog_preview: { postId: number | string | null; backTo: PostsOrigin | null }
  workflows: { initialSettingsFocus: SectionFocus | null }
  workflow_logs: { workflowId: number | null; workflowName: string | null; backTo: 'list' }
  user_edit: { userId: number | null; userName: string | null; backTo: 'manager' | 'dashboard' }
  /** An audience, or "all", and the draft that was made last. */
  newsletters: { audienceId: string; draftId: number | string | null }
  /** A category, or a service in it: "crm", "hubspot". */
  integrations: { initialCategory: string | null; initialStatus: StatusNotice | null }
  account_settings: { initialTab: string | null }
  routines: { activeTab: 'results' | 'routines' }
  routine_runs: { subagentId: number | null; backTo: 'list' }
  routine_findings: { backTo: 'list' }
  routine_edit: {
    subagentId: number | null
    initialMode: string | null
    /** The routines as they were left, or the user's own. */
    backTo: 'list' | 'mine' | 'runs'
  }
  /** What the user has stored, or what the assistant has made. */
  files: { origin: 'uploads' | 'outputs' }
  goals: { focusGoalId: number | null }
  plans: { focusPlanId: number | null }
  lead_tracker: { launch: { id: number } | null }
  market_intelligence: { initialLaunch: MarketLaunch | null }
  creatives: { selection: ProjectCreative | null }
  service_requests: {
    initialRequestId: number | null
    initialTab: RequestView | null
    /** A call from somebody unknown. */
    initialCallId: number | null
    settingsFocus: SectionFocus | null
  }
  tutorials: { focusRequest: { id: string } | null }
  file_preview: { file: PreviewFile | null }
  email_inbox: { runUuid: string | null }
  document_review: { reviewId: number | null }
}

export type TargetOf<Id extends PanelId> = Id extends keyof PanelTargets
  ? PanelTargets[Id]
  : Record<never, never>

/** The tabs of the service requests, in their order. */
export type RequestView =
  | 'home'
  | 'unread'
  | 'appointment'
  | 'support'
  | 'quote'
  | 'general_inquiry'
  | 'staff_message'
  | 'unknown_callers'
  | 'spam'
  | 'settings'
  | 'help'

export type CompanyRef = number | 'my'

/** `qvsites` are the websites that the service hosts. */
export type WebsiteScreen =
  | 'chooser'
  | 'wordpress'
  | 'dashboard'
  | 'blog'
  | 'pages'
  | 'events'
  | 'qvsites'

/** A site of the business that the service writes for. */
export interface WordPressSite {
  id: number | string
  site_name: string
  site_url: string
  scheduled_count: number
  /** Posts that somebody has to look at. */
  review_count: number
  published_count: number
  /** `gutenberg` or `html`. */
  content_format: string
  /** What becomes of a new post: `draft` or `publish`. */
  default_status: string
  /** False when this user may not change how it is connected. */
  can_manage_connection: boolean
  /** False when this user may only look at it. */
  can_work: boolean
}

/** From where the panels of a site, and of its posts, are opened. */
type SitesOrigin = 'website' | 'blog'
type PostsOrigin = 'websiteBlog' | 'manager' | 'sitePosts'

/** `revision` grows with each request, so that the same section can be asked for again. */
export interface SectionFocus {
  section: string
  revision: number
}

export interface StatusNotice {
  kind: 'error' | 'warning' | 'success'
  text: string
}

export type MarketLaunch =
  | { kind: 'search'; query: string }
  | { kind: 'job' | 'report' | 'area'; id: number }
  | { kind: 'research'; tab: 'reports' | 'plans' }

export interface ProjectCreative {
  projectId: number
  kind: 'brand' | 'design'
  id: number
}

export interface PreviewFile {
  id: number
  name: string
  title?: string | null
  mime: string
  size: number
}
