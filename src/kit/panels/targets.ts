import type { PanelId } from '../../lib/panels.ts'

/**
 * The target of each panel, which says what to show: `host.open('plans', { focusPlanId: 3 })`.
 * Panels that aren't listed have none.
 */
export interface PanelTargets {
  profile: {
    initialTab: string
    initialSection: string | null
    /**
     * The notice to display after the user has signed in at an external service, which then sends
     * them back to this panel.
     */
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
  /**
   * Screens for a single site need `initialSite`. Without it, the list of sites is shown instead.
   */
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
  /**
   * `audienceId` is the ID of an audience, or "all". `draftId` is the ID of the newsletter draft
   * that was created last.
   */
  newsletters: { audienceId: string; draftId: number | string | null }
  /** `initialCategory` is a category or a service in it: "crm", "hubspot". */
  integrations: { initialCategory: string | null; initialStatus: StatusNotice | null }
  account_settings: { initialTab: string | null }
  routines: { activeTab: 'results' | 'routines' }
  routine_runs: { subagentId: number | null; backTo: 'list' }
  routine_findings: { backTo: 'list' }
  routine_edit: {
    subagentId: number | null
    initialMode: string | null
    /**
     * Where the back link leads: to the Routines panel as the user left it (`list`), to its "My
     * Routines" tab (`mine`), or to the run history (`runs`).
     */
    backTo: 'list' | 'mine' | 'runs'
  }
  /** The files that the user has uploaded, or those that the assistant has created. */
  files: { origin: 'uploads' | 'outputs' }
  goals: { focusGoalId: number | null }
  plans: { focusPlanId: number | null }
  lead_tracker: { launch: { id: number } | null }
  market_intelligence: { initialLaunch: MarketLaunch | null }
  creatives: { selection: ProjectCreative | null }
  service_requests: {
    initialRequestId: number | null
    initialTab: RequestView | null
    /** ID of the call to open from the list of unknown callers. */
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

/** The tabs of the service requests, in order. */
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

/** Screens of the website manager. `qvsites` are the websites that the service hosts. */
export type WebsiteScreen =
  | 'chooser'
  | 'wordpress'
  | 'dashboard'
  | 'blog'
  | 'pages'
  | 'events'
  | 'qvsites'

/** A website for which the service writes posts. */
export interface WordPressSite {
  id: number | string
  site_name: string
  site_url: string
  scheduled_count: number
  /** Number of posts that need a review. */
  review_count: number
  published_count: number
  /** The format of new posts: `gutenberg` or `html`. */
  content_format: string
  /** The status of a new post: `draft` or `publish`. */
  default_status: string
  /** False if this user can't change how the site is connected. */
  can_manage_connection: boolean
  /** False if this user can only view the site. */
  can_work: boolean
}

/**
 * The view from which a panel about a website or a blog post was opened. The panel's back link
 * leads there.
 */
type SitesOrigin = 'website' | 'blog'
type PostsOrigin = 'websiteBlog' | 'manager' | 'sitePosts'

/**
 * A section that a panel should show. `revision` increases with each request, so that the same
 * section can be requested again.
 */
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
