import { createClient } from '../../lib/http.ts'
import { titleCaseKey } from '../../lib/text.ts'

/** An outside service as the catalogue tells of it. Anything may be missing. */
export interface IntegrationRecord extends FinanceFacts {
  name?: string
  description?: string | null
  /** Drawn by the service; see `ServiceIcon`. */
  icon_svg?: string | null
  category?: string | null
  connection_status?: ConnectionStatus | null
  /** Who connects it: everybody their own account, or an administrator one for all. */
  connect_level?: 'user' | 'admin' | null
  capability_stage?: string | null
  availability_label?: string | null
  access_required_copy?: string | null
  requestable?: boolean | null
  request_cta?: string | null
  /** The service is registered at the provider, so that people can sign in there. */
  oauth_configured?: boolean | null
  connected_account?: string | null
  scope?: string | null
  last_successful_check_at?: string | null
  connection_error?: string | null
  credential_type?: string | null
  planned_transport?: string | null
  quorvin_access_mode?: string | null
  write_safety?: string | null
  scopes?: readonly string[] | null
  chat_can?: readonly string[] | null
  chat_cannot?: readonly string[] | null
  workspaces?: readonly { name?: string | null }[] | null
  default_workspace_name?: string | null
  token_help_url?: string | null
}

export type ConnectionStatus =
  | 'connected'
  | 'active'
  | 'error'
  | 'disconnected'
  | 'not_configured'
  | 'coming_soon'
  | 'planning'

/** What only the services for money have. */
interface FinanceFacts {
  locations?: readonly { id: string; name?: string | null }[] | null
  selected_location_id?: string | null
  location_selection_required?: boolean | null
  /** Anything but `sandbox` is the real thing. */
  connection_environment?: string | null
  provider_account_id?: string | null
  merchant_id?: string | null
  oauth_redirect_uris?: Partial<Record<Environment, RedirectAddress | null>> | null
  finance_writes_enabled?: boolean | null
  reauthorization_required?: boolean | null
  webhook_configured?: boolean | null
  webhook_url_path?: string | null
  write_scope_status?: string | null
  write_runtime_available?: boolean | null
  write_scope_ready?: boolean | null
  draft_creation_enabled?: boolean | null
  send_actions_enabled?: boolean | null
  expense_tracker_runtime_available?: boolean | null
  expense_tracker_auto_draft_deployment_enabled?: boolean | null
  expense_tracker_auto_record_deployment_enabled?: boolean | null
  expense_tracker_proposals_enabled?: boolean | null
  expense_tracker_mode?: string | null
  expense_tracker_amount_basis?: string | null
  expense_tracker_fee_handling?: string | null
  expense_tracker_date_basis?: string | null
  expense_tracker_default_income_category?: string | null
  expense_tracker_default_expense_category?: string | null
  expense_tracker_default_fee_category?: string | null
  expense_tracker_default_project_tag?: string | null
  expense_tracker_auto_record_max_minor?: number | null
  expense_tracker_auto_record_currency?: string | null
}

export type Environment = 'sandbox' | 'production'

interface RedirectAddress {
  redirect_uri?: string | null
  redirect_uri_problem?: string | null
}

type Records = Record<string, IntegrationRecord | null> | null

export interface IntegrationCatalogue {
  /** What each user connects for themselves. */
  user_integrations?: Records
  /** What the company shares. */
  company_integrations?: Records
  role?: string
  finance_permissions?: { can_view?: boolean; can_manage_connections?: boolean } | null
  google_connected?: boolean
}

/** One of the catalogue, in the place where people look for it. */
export type Integration = IntegrationRecord & { key: string; name: string; category: string }

const request = createClient({
  errors: ['error'],
  fallback: (status) => `Request failed (${status})`,
})

export const loadCatalogue = (signal?: AbortSignal) =>
  request<IntegrationCatalogue>('/settings/integrations', { signal })

export const CATEGORIES: readonly (readonly [key: string, label: string])[] = [
  ['email', 'Email'],
  ['calendars', 'Calendars'],
  ['project_management', 'Project Management'],
  ['communication', 'Communication'],
  ['verticals', 'Verticals & Sales Opportunities'],
  ['documents', 'Documents & Storage'],
  ['developer', 'Developer Tools'],
  ['crm', 'CRM & Sales'],
  ['hr', 'HR'],
  ['finance', 'Finance'],
  ['marketing', 'Marketing'],
]

/**
 * All that the catalogue offers, by name. The company's own connection stands for a user's of the
 * same service.
 */
export function listIntegrations(catalogue: IntegrationCatalogue): Integration[] {
  const found = new Map([['bitbucket', BITBUCKET]])
  const place = (key: string, record: IntegrationRecord | null, category?: string) => {
    if (!record) return
    const name = record.name || titleCaseKey(key)
    found.set(key, { ...record, key, name, category: category ?? (record.category || 'other') })
  }
  for (const [key, record] of Object.entries(catalogue.user_integrations ?? {}))
    place(key, record, USER_PLACES[key])
  for (const [key, record] of Object.entries(catalogue.company_integrations ?? {}))
    if (!NOT_SHARED.has(key)) place(key, withoutPromise(key, record), COMPANY_PLACES[key])
  return [...found.values()].sort((one, other) => byName.compare(one.name, other.name))
}

const BITBUCKET: Integration = {
  key: 'bitbucket',
  name: 'Bitbucket',
  description: 'Code repositories and version control',
  category: 'developer',
  connection_status: 'coming_soon',
  connect_level: 'admin',
}

/** Where these stand, whatever the service says. */
const ALWAYS = {
  slack: 'communication',
  google_drive: 'documents',
  jobnimbus: 'verticals',
  bluebeam: 'verticals',
}
const USER_PLACES: Record<string, string> = {
  ...ALWAYS,
  gmail: 'email',
  outlook_email: 'email',
  google_calendar: 'calendars',
  outlook_calendar: 'calendars',
  onedrive: 'documents',
}
const COMPANY_PLACES: Record<string, string> = {
  ...ALWAYS,
  microsoft_teams: 'communication',
  google_chat: 'communication',
}

const NOT_SHARED = new Set(['google_drive_shared', 'discord', 'google_analytics'])

/** Nobody can connect Google Chat yet, also where the service believes so. */
const withoutPromise = (key: string, record: IntegrationRecord | null): IntegrationRecord | null =>
  record && key === 'google_chat' ? { ...record, connection_status: 'coming_soon' } : record

const byName = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true })

export const isConnected = ({ connection_status: status }: IntegrationRecord) =>
  status === 'connected' || status === 'active'

/** It works, or did until it has to be connected again. */
export const isInUse = (record: IntegrationRecord) =>
  isConnected(record) || record.connection_status === 'error'

/** What the user may do with the connections. */
export function rightsIn({ role, finance_permissions: finance }: IntegrationCatalogue) {
  return {
    isAdmin: role === 'admin' || role === 'super_admin',
    isOperator: role === 'super_admin',
    seesFinance: finance?.can_view === true,
    managesFinance: finance?.can_manage_connections === true,
  }
}

export type Rights = ReturnType<typeof rightsIn>

const FINANCE = new Set(['stripe', 'quickbooks', 'paypal', 'square'])
export const isFinance = ({ key }: Integration) => FINANCE.has(key)

export function mayManage(integration: Integration, rights: Rights): boolean {
  if (isFinance(integration)) return rights.managesFinance
  return integration.connect_level === 'user' || rights.isAdmin
}
