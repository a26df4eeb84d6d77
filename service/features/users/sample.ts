/*
 * Builds the records that the user table starts with. Everyone in `PEOPLE` gets an email address
 * and dates derived from their position, then the extra fields for their preferred name. Two more
 * logins follow, one on hold and one archived, so that these states occur in the data too.
 * `people.ts` passes the result to its table and defines default fields for what the records leave
 * out.
 */
import type { Role, SessionUser } from '../../../src/lib/session.ts'
import { getEmployeeEmail, PEOPLE } from '../../company/company.ts'
import {
  dateFromNow,
  dateTimeFromNow,
  getIsoTimeMinutesAgo,
  formatLocalSqlDateTime,
} from '../../company/dates.ts'

/**
 * Permissions are compared with `=== 1`, so storing `true` instead would deny them.
 */
type Flag = 0 | 1

export interface Login {
  id: number
  name: string
  preferred_name: string | null
  preferred_model: string
  email: string
  role: Role
  account_status: string
  client_since: string | null
  company_id: number | null
  is_account_owner: boolean
  created_at: string
  memory_manager_access: Flag
  finance_viewer_access: Flag
  finance_connection_admin_access: Flag
  jira_projects: string[]
  nda: { version: string; signed_at: string } | null
  current_provider: string
  google: boolean
  outlook_email: string
  /** Which tools the user has chosen to show or hide in the menus, by the key of the tool. */
  tools: Record<string, boolean>
  /**
   * Kept apart from `tools`, so that a choice in one menu doesn't affect the other. A key that is
   * missing here follows the menu's default, but a save stores the values of all tools in that
   * menu.
   */
  workspace_tools: Record<string, boolean>
  /** Topics of the morning briefing. Null until the user has chosen some. */
  news_topics: string[] | null
  getting_started_progress: Required<SessionUser>['getting_started_progress']
  title?: string
  timezone?: string
  personal_preferences?: string
  /**
   * Allows fields that aren't declared above, such as `mfa_enabled` or the switches. They are
   * `unknown`, so code has to check or convert them before use.
   */
  [field: string]: unknown
}

/**
 * The keys must match `preferred_name` in `PEOPLE`. A key without a match is ignored without an
 * error.
 */
const EXTRA_FIELDS: Record<string, Partial<Login>> = {
  Maya: {
    is_account_owner: true,
    title: 'Owner',
    pronouns: 'she/her',
    cell_phone: '(555) 010-0101',
    years_experience: 14,
    personal_preferences: 'Ask me on Fridays if the crew’s hours are in. I’m learning Swedish.',
    current_provider: 'gmail',
    google: true,
    nda: { version: '2.1', signed_at: formatLocalSqlDateTime(getIsoTimeMinutesAgo(300 * 1440)) },
  },
  Noor: { memory_manager_access: 0, title: 'Office manager' },
  Tom: {
    finance_viewer_access: 1,
    title: 'Foreman',
    mfa_enabled: true,
    mfa_verified_at: dateTimeFromNow(-120),
    outlook_email: 'tom@brightwater.example',
    current_provider: 'outlook',
  },
  Priya: { title: 'Estimates' },
  Dana: { jira_projects: ['HARBOR'], note: 'Confirm changes in writing.' },
}

/**
 * Both dates use the same offset: index 0 joined 400 days ago and index 3 joined 280 days ago.
 * From index 11 on, they would lie in the future. The extra fields come last, so they can replace
 * any of the values before them.
 */
export const LOGINS: Partial<Login>[] = [
  ...PEOPLE.map((person, index) => ({
    ...person,
    email: getEmployeeEmail(person),
    getting_started_progress: { _tour_dismissed_at: '2026-11-02T09:00:00Z' },
    client_since: dateFromNow(-400 + index * 40),
    created_at: formatLocalSqlDateTime(getIsoTimeMinutesAgo((400 - index * 40) * 1440)),
    ...EXTRA_FIELDS[person.preferred_name],
  })),
  {
    name: 'Joan Milton',
    email: 'joan@miltonbakery.example',
    role: 'client',
    account_status: 'on_hold',
    created_at: formatLocalSqlDateTime(getIsoTimeMinutesAgo(26 * 60)),
  },
  {
    name: 'Walter Strand',
    email: 'walter@brightwater.example',
    role: 'staff',
    account_status: 'archived',
    created_at: formatLocalSqlDateTime(getIsoTimeMinutesAgo(900 * 1440)),
  },
]

/** Names of the preferences that users can switch on and off. They are stored as 1 and 0. */
export const SWITCHES = [
  'reminder_emails_enabled',
  'location_services_enabled',
  'feature_updates_enabled',
  'proactive_chat_reminders',
  'workflow_morning_briefing',
  'workflow_afternoon_briefing',
  'workflow_voicemail_alerts',
  'workflow_daily_tasks_alert',
  'workflow_estimate_request',
  'workflow_meeting_request',
  'workflow_tech_support',
  'workflow_catch_all',
  'email_assistant_active',
]
