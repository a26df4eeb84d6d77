import type { PanelId } from '../../lib/panels.ts'
import type { AccountState } from './account.ts'

/** A rule that decides whether a tool or menu entry is available to the signed-in user. */
export type AccountRule = (account: AccountState) => boolean

/**
 * Returns whether the user has access to a tool. Accounts can turn tools off, and some tools are
 * only for certain roles.
 */
export const canUsePanel = (account: AccountState, panel: PanelId): boolean =>
  panel.endsWith('_workspace') ? isNotClientUser(account) : (TOOL_RULES[panel]?.(account) ?? true)

export const isNotClientUser: AccountRule = ({ role }) => role !== 'client'
/** Returns whether the user works for the business. Super admins don't. */
export const isTeamMember: AccountRule = ({ role }) => role === 'admin' || role === 'staff'
const isAdmin: AccountRule = ({ role }) => role === 'admin'
const canUseSalesTools: AccountRule = (account) =>
  isTeamMember(account) || isToolEnabled(account, 'lead_tracker')
export const canManageTools: AccountRule = ({ toolMenu }) => toolMenu?.can_manage === true

/**
 * Creates the rule for a tool that the account can turn off. `name` is its key in the tool menu.
 */
const createToolRule =
  (name: string, baseRule: AccountRule): AccountRule =>
  (account) =>
    baseRule(account) && isToolEnabled(account, name)

const isToolEnabled = ({ toolMenu }: AccountState, name: string) =>
  !toolMenu || toolMenu.effective[name] === true

/** Rules for who can use a panel. Panels that aren't listed here are available to everyone. */
const TOOL_RULES: Partial<Record<PanelId, AccountRule>> = {
  integrations: isNotClientUser,

  service_requests: createToolRule('service_requests', isTeamMember),
  document_review_library: createToolRule('document_review_library', isTeamMember),
  meeting_notes: createToolRule('meeting_notes', isTeamMember),
  time_tracking: createToolRule('time_tracking', isTeamMember),
  companies: createToolRule('client_companies', isTeamMember),
  projects: createToolRule('project_manager', isTeamMember),

  market_intelligence: createToolRule('market_intelligence', canUseSalesTools),
  lead_tracker: createToolRule('lead_tracker', canUseSalesTools),
  creatives: createToolRule(
    'creatives',
    (account) => account.creativesAvailable && canUseSalesTools(account),
  ),
  campaigns: createToolRule('campaigns', canUseSalesTools),
  newsletters: createToolRule('newsletters', canUseSalesTools),
  website_manager: createToolRule('website_manager', canUseSalesTools),
  website_conversations: createToolRule('website_chats', canUseSalesTools),

  budget: createToolRule('expense_tracker', isAdmin),
  finance: createToolRule('finance_desk', ({ financePanelEnabled }) => financePanelEnabled),
  commerce: createToolRule('commerce_desk', isAdmin),
  supplies: createToolRule('purchasing', isAdmin),

  routines: createToolRule('routines', isNotClientUser),
  workflows: createToolRule('workflows', isAdmin),

  usage: isAdmin,
  users: isAdmin,
  bug_reports: isAdmin,

  tool_menu: (account) => canManageTools(account) || account.workspaceMenu?.can_manage === true,
  memory: ({ canAccessMemory }) => canAccessMemory,
  account_settings: ({ isOwner }) => isOwner,
}
