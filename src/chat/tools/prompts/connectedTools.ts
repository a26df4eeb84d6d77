import { createHttpClient } from '../../../lib/http.ts'
import { dictionary, list, type Read, object, text } from '../../../lib/read.ts'

const integrations = dictionary(object({ connection_status: text }))

const readCatalogue = object({
  user: object({ email_provider: text }),
  user_integrations: integrations,
  company_integrations: integrations,
})

const readMailboxes = object({
  connections: list(object({ provider: text, status: text, capabilities: list(text) })),
})

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'Your connected tools could not be loaded.',
})

/**
 * Returns the keys of the tools that are connected for the user. If one of the two requests fails,
 * its tools are missing. Returns null if both fail.
 */
export async function loadConnectedToolKeys(signal: AbortSignal): Promise<Set<string> | null> {
  const [catalogue, mail] = await Promise.allSettled([
    request('/settings/integrations', { signal, read: readCatalogue }),
    request('/api/profile/provider-connections', { signal, read: readMailboxes }),
  ])
  if (catalogue.status === 'rejected' && mail.status === 'rejected') return null
  return new Set([
    ...(catalogue.status === 'fulfilled' ? connectedIntegrationKeys(catalogue.value) : []),
    ...(mail.status === 'fulfilled' ? getConnectedMailProviderKeys(mail.value) : []),
  ])
}

export function connectedIntegrationKeys(catalogue: unknown): Set<string> {
  const {
    user,
    user_integrations: userIntegrations,
    company_integrations: companyIntegrations,
  } = readCatalogue(catalogue)
  const connectedKeys = [userIntegrations, companyIntegrations]
    .flatMap(Object.entries<{ connection_status: string }>)
    .filter(([, { connection_status: status }]) =>
      ['connected', 'active'].includes(status.toLowerCase()),
    )
    .map(([key]) => key)
  return new Set(
    user.email_provider.toLowerCase() === 'imap' ? ['imap', ...connectedKeys] : connectedKeys,
  )
}

const getConnectedMailProviderKeys = ({ connections }: Read<typeof readMailboxes>) =>
  connections
    .filter(({ status, capabilities }) => status === 'active' && capabilities.includes('email'))
    .map(({ provider }) => (provider === 'outlook' ? 'outlook_email' : provider))
