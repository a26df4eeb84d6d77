import type { PanelId } from '../../lib/panels.ts'
import type { AccountState } from './account.ts'

/** Tells whether something is for this user. */
export type AccountRule = (account: AccountState) => boolean

/**
 * Whether the user has this tool: an account can do without it, and some are for certain roles. The
 * tools menu lists no other.
 */
export const hasTool = (account: AccountState, panel: PanelId): boolean =>
  panel.endsWith('_workspace') ? notClients(account) : (TOOL_RULES[panel]?.(account) ?? true)

export const notClients: AccountRule = ({ role }) => role !== 'client'
/** Who works for the business: a super admin looks after it from outside. */
export const isTeam: AccountRule = ({ role }) => role === 'admin' || role === 'staff'
const isAdmin: AccountRule = ({ role }) => role === 'admin'
const isSeller: AccountRule = (account) => isTeam(account) || isSwitchedOn(account, 'lead_tracker')
export const managesTools: AccountRule = ({ toolMenu }) => toolMenu?.can_manage === true

/** One that the account can switch off, under a name of its own. */
const tool =
  (name: string, who: AccountRule): AccountRule =>
  (account) =>
    who(account) && isSwitchedOn(account, name)

const isSwitchedOn = ({ toolMenu }: AccountState, name: string) =>
  !toolMenu || toolMenu.effective[name] === true

/** All others are for everybody. */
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
