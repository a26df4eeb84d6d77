import { ACCOUNT } from '../../company/company.ts'
import { formatLocalSqlDateTime } from '../../company/dates.ts'
import type { Table, World } from '../../world/world.ts'
import { LOGINS, SWITCHES, type Login } from './sample.ts'

export type Person = Pick<Login, 'id' | 'name' | 'email' | 'role'> & { preferred_name: string }

/**
 * All users, with their current data. The session, User Manager and My Profile use `logins`, which
 * includes archived users and users on hold. All other features use the lists of active users.
 */
export default function people(world: World) {
  const logins: Table<Login> = world.table({
    item: 'user',
    sample: LOGINS,
    blank: () => ({
      ...DEFAULT_FIELDS,
      created_at: formatLocalSqlDateTime(),
    }),
  })
  const getActiveUsers = () => logins.all().filter(isActiveUser).map(toPerson)
  return {
    logins,
    all: getActiveUsers,
    /** All users except clients. */
    getTeam: () => getActiveUsers().filter(({ role }) => role !== 'client'),
    getName: (id: unknown) => logins.find(id)?.name ?? null,
  }
}

/**
 * Returns whether a user can manage the assistant's memory. The owner decides this for each
 * administrator.
 */
export const canManageMemory = ({ role, is_account_owner, memory_manager_access }: Login) =>
  role === 'super_admin' || is_account_owner || (role === 'admin' && memory_manager_access === 1)

export const getFinanceRights = (login: Login) => {
  const { role, is_account_owner, finance_viewer_access, finance_connection_admin_access } = login
  return {
    can_view: is_account_owner || (role !== 'client' && finance_viewer_access === 1),
    can_manage_connections:
      is_account_owner || (role === 'admin' && finance_connection_admin_access === 1),
  }
}

const isActiveUser = ({ account_status }: Login) =>
  !['on_hold', 'archived'].includes(account_status)

const toPerson = ({ id, name, preferred_name, email, role }: Login): Person => ({
  id,
  name,
  email,
  role,
  preferred_name: preferred_name || name.split(' ')[0]!,
})

const DEFAULT_FIELDS: Partial<Login> = {
  account_status: 'active',
  role: 'client',
  preferred_name: null,
  preferred_model: 'balanced',
  getting_started_progress: null,
  is_account_owner: false,
  company_id: null,
  memory_manager_access: 1,
  finance_viewer_access: 0,
  finance_connection_admin_access: 0,
  jira_projects: [],
  nda: null,
  current_provider: '',
  google: false,
  outlook_email: '',
  tools: {},
  workspace_tools: {},
  news_topics: null,
  // Only set some fields of the profile, because most users leave the others empty.
  timezone: 'America/Los_Angeles',
  company: ACCOUNT.name,
  industry: 'Roofing',
  response_length: 'balanced',
  ...Object.fromEntries(SWITCHES.map((name) => [name, 0])),
  reminder_emails_enabled: 1,
  feature_updates_enabled: 1,
  workflow_morning_briefing: 1,
  workflow_voicemail_alerts: 1,
  workflow_estimate_request: 1,
}
