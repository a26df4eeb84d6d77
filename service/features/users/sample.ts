import { emailOf, PEOPLE } from '../../company/company.ts'
import { dateFromNow, minutesAgo } from '../../company/dates.ts'

type Flag = 0 | 1

export interface Login {
  id: number
  name: string
  preferred_name: string | null
  email: string
  role: string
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
  tools: Record<string, boolean>
  [field: string]: unknown
}

/** "2026-12-22 08:30:00", as the service writes these. */
const written = (iso: string) => iso.slice(0, 19).replace('T', ' ')

const MORE: Record<string, Partial<Login>> = {
  Maya: {
    is_account_owner: true,
    title: 'Owner',
    current_provider: 'gmail',
    google: true,
    nda: { version: '2.1', signed_at: written(minutesAgo(300 * 1440)) },
  },
  Noor: { memory_manager_access: 0, title: 'Office manager' },
  Tom: {
    finance_viewer_access: 1,
    title: 'Foreman',
    outlook_email: 'tom@brightwater.example',
    current_provider: 'outlook',
  },
  Priya: { title: 'Estimates' },
  Dana: { jira_projects: ['HARBOR'], note: 'Confirm changes in writing.' },
}

export const LOGINS: Partial<Login>[] = [
  // The operator's own people don't belong to the account.
  ...PEOPLE.filter(({ role }) => role !== 'super_admin').map((person, index) => ({
    name: person.name,
    preferred_name: person.preferred_name,
    email: emailOf(person),
    role: person.role,
    client_since: dateFromNow(-400 + index * 40),
    created_at: written(minutesAgo((400 - index * 40) * 1440)),
    ...MORE[person.preferred_name],
  })),
  {
    name: 'Joan Milton',
    email: 'joan@miltonbakery.example',
    role: 'client',
    account_status: 'on_hold',
    created_at: written(minutesAgo(26 * 60)),
  },
  {
    name: 'Walter Strand',
    email: 'walter@brightwater.example',
    role: 'staff',
    account_status: 'archived',
    created_at: written(minutesAgo(900 * 1440)),
  },
]
