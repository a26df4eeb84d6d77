import { createHttpClient } from '../../../../lib/http.ts'
import {
  flag,
  id,
  idAsIs,
  list,
  optional,
  object,
  text,
  textId,
  withSent,
  type Read,
} from '../../../../lib/read.ts'
import {
  isSuccessfulResponse,
  readContactDefault,
  type ContactDefault,
  type DestinationKind,
} from '../../settings.ts'

/**
 * A place where a provider can store requests, such as a calendar. When the user selects one, all
 * of its data is sent back to the service unchanged.
 */
const readOption = withSent(
  object({
    id: idAsIs,
    name: text,
    key: text,
    primary: flag,
    /** Only calendars have this field and the ones below. */
    provider: text,
    label: text,
    owner_name: text,
    auth_user_id: optional(idAsIs),
    connection_uuid: text,
  }),
)

export type DestinationOption = Read<typeof readOption>

export const getDestinationName = (option: DestinationOption): string =>
  option.name || option.key || String(option.id)

/**
 * Returns a unique key for a destination such as a calendar. It includes the connection, because
 * the same calendar can be available through two connections.
 */
export const getDestinationKey = (option: DestinationOption): string =>
  [option.auth_user_id, option.connection_uuid, option.id].join(' ')

const readReps = object({
  /** JobNimbus sales reps. `match` is the id of the teammate with the same email address. */
  reps: optional(list(object({ id: textId, name: text, match: optional(id) }))),
  users: list(object({ id, name: text })),
})

type Reps = Read<typeof readReps>

export interface SalesRepChoices extends Reps {
  reps: NonNullable<Reps['reps']>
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

export const getProviderLabel = (provider: string): string => PROVIDERS[provider] ?? provider

const request = createHttpClient({
  base: '/api/service-requests/settings',
  errorMessageSources: ['error'],
  fallbackMessage: 'Destinations could not be loaded.',
  unreachable: 'Destinations could not be loaded. Check Integrations and try again.',
  isSuccess: isSuccessfulResponse,
  logPrefix: '[ServiceRequests] Destinations error:',
})

const PATHS: Record<DestinationKind, string> = {
  calendar: '/calendars',
  ticketing: '/jira-projects',
  crm: '/crm-targets',
}

const readOptions = object({
  calendars: optional(list(readOption)),
  projects: optional(list(readOption)),
  targets: optional(list(readOption)),
  errors: list(object({ provider: text, label: text, message: text })),
})

/**
 * Loads the targets to which requests can be copied, such as calendars, and the errors of accounts
 * whose targets couldn't be loaded.
 */
export async function loadDestinationOptions(
  kind: DestinationKind,
  provider: string,
  signal: AbortSignal,
) {
  // The calendars of all providers arrive in one response, so select those of this provider here.
  const isCalendar = kind === 'calendar'
  const response = await request(PATHS[kind], {
    signal,
    read: readOptions,
    ...(!isCalendar && { query: { provider } }),
  })
  const options = response.calendars ?? response.projects ?? response.targets ?? []
  return {
    options: options.filter((option) => !isCalendar || option.provider === provider),
    problems: response.errors
      .filter((error) => !isCalendar || !error.provider || error.provider === provider)
      .map(({ label, message }) => [label, message].filter(Boolean).join(': ')),
  }
}

export async function loadContactDefaultChoices(): Promise<ContactDefault[]> {
  const fallback = 'No active contact workflows could be loaded. Check the JobNimbus connection.'
  const { choices } = await request('/crm-targets', {
    query: { provider: 'jobnimbus', choices: 'contact' },
    errorMessageSources: [],
    fallbackMessage: fallback,
    unreachable: 'Could not load contact workflows.',
    read: object({ choices: optional(list(readContactDefault)) }),
  })
  if (!choices) throw new Error(fallback)
  return choices
}

export async function loadSalesRepsAndUsers(): Promise<SalesRepChoices> {
  const fallback = 'No active JobNimbus team members found.'
  const { reps, users } = await request('/crm-targets', {
    query: { provider: 'jobnimbus', choices: 'sales_reps' },
    fallbackMessage: fallback,
    unreachable: 'Could not load sales reps.',
    read: readReps,
  })
  if (!reps) throw new Error(fallback)
  return { reps, users }
}
