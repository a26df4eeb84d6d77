import { createClient } from '../../../lib/http.ts'

type Integrations = Record<string, { connection_status?: unknown } | null> | null

export interface IntegrationCatalogue {
  user?: { email_provider?: unknown } | null
  user_integrations?: Integrations
  company_integrations?: Integrations
}

interface ProviderConnection {
  provider?: string
  status?: string
  capabilities?: readonly string[] | null
}

const request = createClient({ errors: [], fallback: 'The connected tools could not be read.' })

/**
 * The keys of the tools that are connected for the user. What one of the two lists doesn't tell is
 * missing; null when both fail.
 */
export async function loadConnectedTools(signal: AbortSignal): Promise<Set<string> | null> {
  const [catalogue, mail] = await Promise.allSettled([
    request<IntegrationCatalogue>('/settings/integrations', { signal }),
    request<{ connections?: readonly ProviderConnection[] | null }>(
      '/api/profile/provider-connections',
      { signal },
    ),
  ])
  if (catalogue.status === 'rejected' && mail.status === 'rejected') return null
  return new Set([
    ...(catalogue.status === 'fulfilled' ? connectedIntegrationKeys(catalogue.value) : []),
    ...(mail.status === 'fulfilled' ? mailboxKeys(mail.value.connections ?? []) : []),
  ])
}

export function connectedIntegrationKeys(catalogue: IntegrationCatalogue): Set<string> {
  const { user, user_integrations: own, company_integrations: shared } = catalogue
  const connected = [own, shared]
    .flatMap((integrations) => Object.entries(integrations ?? {}))
    .filter(([, record]) => ['connected', 'active'].includes(lower(record?.connection_status)))
    .map(([key]) => key)
  return new Set(lower(user?.email_provider) === 'imap' ? ['imap', ...connected] : connected)
}

const mailboxKeys = (connections: readonly ProviderConnection[]) =>
  connections
    .filter(({ status, capabilities }) => status === 'active' && capabilities?.includes('email'))
    .map(({ provider = '' }) => (provider === 'outlook' ? 'outlook_email' : provider))

const lower = (value: unknown) => (typeof value === 'string' ? value.toLowerCase() : '')
