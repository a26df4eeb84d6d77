import { createHttpClient } from '../../lib/http.ts'
import {
  dictionary,
  flag,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { titleCaseKey } from '../../lib/text.ts'

const readRedirect = object({ redirect_uri: text, redirect_uri_problem: text })

/** Fields that only finance services have. */
const financeFields = {
  locations: list(object({ id: textId, name: text })),
  selected_location_id: text,
  location_selection_required: flag,
  /** Any value other than `sandbox` means production. */
  connection_environment: text,
  provider_account_id: text,
  merchant_id: text,
  oauth_redirect_uris: object({ sandbox: readRedirect, production: readRedirect }),
  finance_writes_enabled: flag,
  reauthorization_required: flag,
  webhook_configured: flag,
  webhook_url_path: text,
  write_scope_status: text,
  write_runtime_available: flag,
  write_scope_ready: optional(flag),
  draft_creation_enabled: flag,
  send_actions_enabled: flag,
  expense_tracker_runtime_available: flag,
  expense_tracker_auto_draft_deployment_enabled: flag,
  expense_tracker_auto_record_deployment_enabled: flag,
  expense_tracker_proposals_enabled: flag,
  expense_tracker_mode: text,
  expense_tracker_amount_basis: text,
  expense_tracker_fee_handling: text,
  expense_tracker_date_basis: text,
  expense_tracker_default_income_category: text,
  expense_tracker_default_expense_category: text,
  expense_tracker_default_fee_category: text,
  expense_tracker_default_project_tag: text,
  expense_tracker_auto_record_max_minor: optional(number),
  expense_tracker_auto_record_currency: text,
}

export type Environment = 'sandbox' | 'production'

/** An external service in the catalog. Any field may be missing. */
export const readIntegration = object({
  ...financeFields,
  name: text,
  description: text,
  /** SVG code of the service's icon. It has to be sanitized, see `ServiceIcon`. */
  icon_svg: text,
  category: text,
  connection_status: oneOf(
    'disconnected',
    'connected',
    'active',
    'error',
    'not_configured',
    'coming_soon',
    'planning',
  ),
  /**
   * Who connects the service. `user`: each user connects their own account. `admin`: an
   * administrator connects one account for the whole company.
   */
  connect_level: optional(oneOf('user', 'admin')),
  capability_stage: text,
  availability_label: text,
  access_required_copy: text,
  requestable: flag,
  request_cta: text,
  /** Whether our service is registered with the provider, so that users can sign in there. */
  oauth_configured: flag,
  connected_account: text,
  scope: text,
  last_successful_check_at: text,
  connection_error: text,
  credential_type: text,
  planned_transport: text,
  quorvin_access_mode: text,
  write_safety: text,
  scopes: list(text),
  chat_can: list(text),
  chat_cannot: list(text),
  /**
   * Workspaces of the connected account. Null if the service doesn't have workspaces at all, empty
   * if none exist yet.
   */
  workspaces: optional(list(object({ name: text }))),
  default_workspace_name: text,
  token_help_url: text,
})

export type IntegrationRecord = Read<typeof readIntegration>

export const readCatalogue = object({
  /** External services to which each user connects their own account. */
  user_integrations: dictionary(readIntegration),
  /** External services with one connection for the whole company. */
  company_integrations: dictionary(readIntegration),
  role: text,
  account_id: text,
  finance_permissions: object({ can_view: flag, can_manage_connections: flag }),
  google_connected: flag,
})

export type IntegrationCatalogue = Read<typeof readCatalogue>

/** An external service from the catalog, with the category in which the panel lists it. */
export type Integration = IntegrationRecord & { key: string; name: string; category: string }

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `Request failed (${status})`,
})

export const loadCatalogue = (signal?: AbortSignal) =>
  request('/settings/integrations', { signal, read: readCatalogue })

/** Loads the latest data of one service. Our service only returns all of them at once. */
export async function loadIntegration(key: string): Promise<IntegrationRecord> {
  const { company_integrations: shared, user_integrations: own } = await loadCatalogue()
  return shared[key] ?? own[key] ?? readIntegration({})
}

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
 * Returns all services from the catalog, sorted by name. A connection of the company replaces the
 * user's own connection to the same service.
 */
export function listIntegrations(catalogue: IntegrationCatalogue): Integration[] {
  // If the response doesn't contain Bitbucket, list it as “coming soon”.
  const integrations = new Map([['bitbucket', BITBUCKET]])
  const addIntegration = (key: string, integrationRecord: IntegrationRecord, category?: string) => {
    const name = integrationRecord.name || titleCaseKey(key)
    integrations.set(key, {
      ...integrationRecord,
      key,
      name,
      category: category ?? (integrationRecord.category || 'other'),
    })
  }
  for (const [key, integrationRecord] of Object.entries(catalogue.user_integrations))
    addIntegration(key, integrationRecord, USER_CATEGORIES[key])
  for (const [key, integrationRecord] of Object.entries(catalogue.company_integrations))
    if (!HIDDEN_COMPANY_SERVICES.has(key))
      addIntegration(key, markGoogleChatComingSoon(key, integrationRecord), COMPANY_CATEGORIES[key])
  return [...integrations.values()].sort((one, other) => nameCollator.compare(one.name, other.name))
}

const BITBUCKET: Integration = {
  key: 'bitbucket',
  ...readIntegration({
    name: 'Bitbucket',
    description: 'Code repositories and version control',
    category: 'developer',
    connection_status: 'coming_soon',
    connect_level: 'admin',
  }),
}

/**
 * The categories in which the panel lists these external services, regardless of the category in
 * the response.
 */
const FIXED_CATEGORIES = {
  slack: 'communication',
  google_drive: 'documents',
  jobnimbus: 'verticals',
  bluebeam: 'verticals',
}
const USER_CATEGORIES: Record<string, string> = {
  ...FIXED_CATEGORIES,
  gmail: 'email',
  outlook_email: 'email',
  google_calendar: 'calendars',
  outlook_calendar: 'calendars',
  onedrive: 'documents',
}
const COMPANY_CATEGORIES: Record<string, string> = {
  ...FIXED_CATEGORIES,
  microsoft_teams: 'communication',
  google_chat: 'communication',
}

const HIDDEN_COMPANY_SERVICES = new Set(['google_drive_shared', 'discord', 'google_analytics'])

/**
 * Marks Google Chat as “coming soon”, because it can't be connected yet, even if the service says
 * otherwise.
 */
const markGoogleChatComingSoon = (key: string, integration: IntegrationRecord): IntegrationRecord =>
  key === 'google_chat' ? { ...integration, connection_status: 'coming_soon' } : integration

const nameCollator = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true })

export const isIntegrationConnected = ({ connection_status: status }: Status) =>
  status === 'connected' || status === 'active'

type Status = Pick<IntegrationRecord, 'connection_status'>

/** Returns whether the service is connected or needs to be reconnected. */
export const isConnectedOrFailing = (integration: Status) =>
  isIntegrationConnected(integration) || integration.connection_status === 'error'

/** Returns what the user is allowed to do with connections to external services. */
export function getIntegrationPermissions({
  role,
  finance_permissions: finance,
}: Pick<IntegrationCatalogue, 'role' | 'finance_permissions'>) {
  return {
    isAdmin: role === 'admin' || role === 'super_admin',
    isOperator: role === 'super_admin',
    canViewFinance: finance.can_view,
    canManageFinance: finance.can_manage_connections,
  }
}

export type IntegrationPermissions = ReturnType<typeof getIntegrationPermissions>

const FINANCE = new Set(['stripe', 'quickbooks', 'paypal', 'square'])
export const isFinanceService = ({ key }: Integration) => FINANCE.has(key)

export function canManage(integration: Integration, permissions: IntegrationPermissions): boolean {
  if (isFinanceService(integration)) return permissions.canManageFinance
  return integration.connect_level === 'user' || permissions.isAdmin
}
