import { createHttpClient } from '../../../lib/http.ts'
import { createRetryIdStore, getRequestIdHeader } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { isUserAddedConnection, readMessage, type ProviderConnection } from './connections.ts'

/** How to disconnect the shared account of each provider, and what else this removes. */
const SHARED_ACCOUNTS: Record<string, { disconnectPath: string; consequence: string }> = {
  outlook: {
    disconnectPath: '/settings/integrations/outlook-email/disconnect',
    consequence:
      'This removes Outlook Email, Outlook Calendar, and OneDrive access for this Microsoft account. The separate company Microsoft Teams connection is not removed.',
  },
  gmail: {
    disconnectPath: '/settings/integrations/google-calendar/disconnect',
    consequence:
      'This removes Gmail, Google Calendar, and Google Drive access for this Google account.',
  },
}

export const canDisconnectAccount = (connection: ProviderConnection) =>
  isUserAddedConnection(connection) || connection.provider in SHARED_ACCOUNTS

export function getDisconnectConfirmationText(connection: ProviderConnection): string {
  const { label, email_address: address, provider } = connection
  const consequence = isUserAddedConnection(connection)
    ? 'Quorvin will remove its saved access and update your remaining defaults.'
    : SHARED_ACCOUNTS[provider]?.consequence
  return `Disconnect ${label}${address ? ` (${address})` : ''}? ${consequence}`
}

const clientOptions = {
  fallbackMessage: 'I could not verify that disconnect, so the account remains available.',
  // The service can also report a failure with a successful status code.
  isSuccess: ({ success }: Record<string, unknown>) => success === true,
}
const requestProfile = createHttpClient({ ...clientOptions, errorMessageSources: ['message'] })
const requestIntegrations = createHttpClient({
  ...clientOptions,
  errorMessageSources: ['message', 'error'],
  sendsXhrHeader: true,
})
const retryIds = createRetryIdStore()

/** Disconnects an account that the user added themselves. Resolves to a success message. */
export async function disconnectProfileConnection({
  uuid,
  label,
}: ProviderConnection): Promise<string> {
  const { message } = await retryIds.send(`disconnect ${uuid}`, null, (id) => {
    const client_request_id = `profile-provider-disconnect-${id}`
    return requestProfile(path`/api/profile/provider-connections/${uuid}/disconnect`, {
      read: readMessage,
      method: 'POST',
      // Send the id in the body and in a header, because the service looks for it in both places.
      json: { client_request_id },
      headers: getRequestIdHeader(client_request_id),
    })
  })
  return message || `${label} is disconnected.`
}

/** Disconnects an account that is shared within the company. Resolves to a success message. */
export async function disconnectSharedProvider({
  provider,
  provider_label: name,
}: ProviderConnection): Promise<string> {
  const { message } = await requestIntegrations(SHARED_ACCOUNTS[provider]?.disconnectPath ?? '', {
    isWrite: true,
    read: readMessage,
  })
  return message || `${name} is disconnected.`
}
