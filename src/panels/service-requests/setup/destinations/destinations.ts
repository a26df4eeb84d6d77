import { createClient } from '../../../../lib/http.ts'
import type { ContactDefault, DestinationKind } from '../../settings.ts'

/** Somewhere that a provider can put requests. */
export interface DestinationOption {
  id: string | number
  name?: string
  key?: string
  primary?: boolean
  /** Only calendars have these. */
  provider?: string
  label?: string
  owner_name?: string
  auth_user_id?: number
  connection_uuid?: string
}

export const optionName = ({ name, key, id }: DestinationOption): string =>
  name || key || String(id)

/** The same calendar may come through two connections. */
export const optionKey = ({ auth_user_id, connection_uuid, id }: DestinationOption): string =>
  [auth_user_id, connection_uuid, id].join(' ')

export interface SalesRepChoices {
  reps: { id: string; name: string; match?: number | null }[]
  users: { id: number; name: string }[]
}

const PROVIDERS: Partial<Record<string, string>> = {
  zoho: 'Zoho CRM',
  hubspot: 'HubSpot',
  jobnimbus: 'JobNimbus',
  jobber: 'Jobber',
  monday: 'monday.com',
  jira: 'Jira',
  asana: 'Asana',
  trello: 'Trello',
  google: 'Google Calendar',
  outlook: 'Outlook Calendar',
}

export const providerLabel = (provider: string): string => PROVIDERS[provider] ?? provider

const request = createClient({
  base: '/api/service-requests/settings',
  errors: ['error'],
  fallback: 'Destinations could not be loaded.',
  unreachable: 'Destinations could not be loaded. Check Integrations and try again.',
  accept: (body) => !body['error'],
  logAs: '[ServiceRequests] Destinations error:',
})

const PATHS: Record<DestinationKind, string> = {
  calendar: '/calendars',
  ticketing: '/jira-projects',
  crm: '/crm-targets',
}

interface OptionsAnswer {
  calendars?: DestinationOption[]
  projects?: DestinationOption[]
  targets?: DestinationOption[]
  errors?: { provider?: string; label?: string; message?: string }[]
}

/** What can be chosen, and which accounts of this provider couldn't be asked. */
export async function loadOptions(kind: DestinationKind, provider: string, signal: AbortSignal) {
  const isCalendar = kind === 'calendar'
  const answer = await request<OptionsAnswer>(PATHS[kind], {
    signal,
    ...(!isCalendar && { query: { provider } }),
  })
  const options = answer.calendars ?? answer.projects ?? answer.targets ?? []
  return {
    options: options.filter((option) => !isCalendar || option.provider === provider),
    problems: (answer.errors ?? [])
      .filter((error) => !isCalendar || !error.provider || error.provider === provider)
      .map(({ label, message }) => `${label}: ${message}`),
  }
}

export async function loadContactDefaults(): Promise<ContactDefault[]> {
  const fallback = 'No active contact workflows could be loaded. Check the JobNimbus connection.'
  const { choices } = await request<{ choices?: ContactDefault[] }>('/crm-targets', {
    query: { provider: 'jobnimbus', choices: 'contact' },
    errors: [],
    fallback,
    unreachable: 'Could not load contact workflows.',
  })
  if (!choices) throw new Error(fallback)
  return choices
}

export async function loadSalesReps(): Promise<SalesRepChoices> {
  const fallback = 'No active JobNimbus team members found.'
  const { reps, users = [] } = await request<Partial<SalesRepChoices>>('/crm-targets', {
    query: { provider: 'jobnimbus', choices: 'sales_reps' },
    fallback,
    unreachable: 'Could not load sales reps.',
  })
  if (!reps) throw new Error(fallback)
  return { reps, users }
}
