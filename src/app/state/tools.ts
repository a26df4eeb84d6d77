import type { PanelId } from '../../lib/panels.ts'
import type { AccountState } from './account.ts'

/** Returns whether something is available to this user. */
export type AccountRule = (account: AccountState) => boolean

/**
 * Returns whether the user has access to a tool. Accounts can turn tools off, and some tools are
 * only for certain roles. The tools menu lists no others.
 */
export const hasTool = (account: AccountState, panel: PanelId): boolean =>
  panel.endsWith('_workspace') ? notClients(account) : (TOOL_RULES[panel]?.(account) ?? true)

export const notClients: AccountRule = ({ role }) => role !== 'client'
/** Returns whether the user works for the business. Super admins don't. */
export const isTeam: AccountRule = ({ role }) => role === 'admin' || role === 'staff'
const isAdmin: AccountRule = ({ role }) => role === 'admin'
const isSeller: AccountRule = (account) => isTeam(account) || isSwitchedOn(account, 'lead_tracker')
export const managesTools: AccountRule = ({ toolMenu }) => toolMenu?.can_manage === true

/** Rule for a tool that the account can turn off under the given name. */
const tool =
  (name: string, who: AccountRule): AccountRule =>
  (account) =>
    who(account) && isSwitchedOn(account, name)

const isSwitchedOn = ({ toolMenu }: AccountState, name: string) =>
  !toolMenu || toolMenu.effective[name] === true

/** Panels that aren't listed here are available to everyone. */
const TOOL_RULES: Partial<Record<PanelId, AccountRule>> = {
  integrations: notClients,

  service_requests: tool('service_requests', isTeam),
  document_review_library: tool('document_review_library', isTeam),
  meeting_notes: tool('meeting_notes', isTeam),
  time_tracking: tool('time_tracking', isTeam),
  companies: tool('client_companies', isTeam),
  projects: tool('project_manager', isTeam),

  market_intelligence: tool('market_intelligence', isSeller),
  lead_tracker: tool('lead_tracker', isSeller),
  creatives: tool('creatives', (account) => account.creativesAvailable && isSeller(account)),
  campaigns: tool('campaigns', isSeller),
  newsletters: tool('newsletters', isSeller),
  website_manager: tool('website_manager', isSeller),
  website_conversations: tool('website_chats', isSeller),

  budget: tool('expense_tracker', isAdmin),
  finance: tool('finance_desk', ({ financePanelEnabled }) => financePanelEnabled),
  commerce: tool('commerce_desk', isAdmin),
  supplies: tool('purchasing', isAdmin),

  routines: tool('routines', notClients),
  workflows: tool('workflows', isAdmin),

  usage: isAdmin,
  users: isAdmin,
  bug_reports: isAdmin,

  tool_menu: (account) => managesTools(account) || account.workspaceMenu?.can_manage === true,
  memory: ({ canAccessMemory }) => canAccessMemory,
  account_settings: ({ isOwner }) => isOwner,
}
