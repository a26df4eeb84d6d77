/**
 * The panels that display records of a connected service, such as Jira. Each of these services has
 * its own panel.
 */
export const WORKSPACE_PANELS = [
  'jobnimbus_workspace',
  'jira_workspace',
  'onedrive_workspace',
  'github_workspace',
  'procore_workspace',
  'asana_workspace',
  'trello_workspace',
  'monday_workspace',
  'hubspot_workspace',
  'zoho_workspace',
  'jobber_workspace',
  'google_drive_workspace',
  'dropbox_workspace',
  'slack_workspace',
  'teams_workspace',
  'zoho_people_workspace',
  'opendental_workspace',
  'confluence_workspace',
  'clio_workspace',
] as const

/**
 * The ids of all panels that can open next to the conversation. If several are open, the
 * conversation only makes room for the one that comes first in this list.
 */
export const PANEL_IDS = [
  'daily_tasks',
  'profile',
  'company_view',
  'company_edit',
  'companies',
  'project_view',
  'project_edit',
  'projects',
  'contact_view',
  'contact_edit',
  'contacts',
  'website_conversation',
  'website_conversations',
  'website_manager',
  'blogs',
  'blog_add_site',
  'blog_edit_site',
  'blog_posts',
  'blog_add_post',
  'blog_preview',
  'help',
  'privacy',
  'usage',
  'workflows',
  'workflow_logs',
  'bug_reports',
  'users',
  'user_edit',
  'finance',
  'commerce',
  'integrations',
  'account_settings',
  'tool_menu',
  'memory',
  'routines',
  'routine_runs',
  'routine_findings',
  'routine_edit',
  'creatives',
  'files',
  'file_preview',
  'document_review_library',
  ...WORKSPACE_PANELS,
  'calendar',
  'email_inbox',
  'document_review',
  'meeting_notes',
  'budget',
  'time_tracking',
  'supplies',
  'plans',
  'goals',
  'lead_tracker',
  'market_intelligence',
  'campaigns',
  'newsletters',
  'service_requests',
  'reminders',
  'tutorials',
  'faq',
] as const

export type PanelId = (typeof PANEL_IDS)[number]
export type WorkspacePanelId = (typeof WORKSPACE_PANELS)[number]

/** The connected services whose records have their own panel, such as "jobnimbus". */
export type WorkspaceProvider = ProviderOf<WorkspacePanelId>
type ProviderOf<Id> = Id extends `${infer Provider}_workspace` ? Provider : never
