import { createHttpClient } from '../../../lib/http.ts'
import { isObjectWithFields, object, text } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'

export type Preset = 'gmail' | 'other'

export const GMAIL_HOST = 'imap.gmail.com'

export const getEmailProviderPreset = (host: string): Preset =>
  host === GMAIL_HOST ? 'gmail' : 'other'

export interface ImapSettings {
  email: string
  host: string
  /**
   * The password of the inbox. Leave it empty to keep the saved one, which the service never
   * returns.
   */
  password: string
  label: string
}

export const NEW_INBOX: ImapSettings = { email: '', host: '', password: '', label: '' }

const request = createHttpClient({
  base: '/api/profile/imap-accounts',
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not save this inbox.',
  sendsXhrHeader: true,
})

export async function loadImapSettings(
  connectionUuid: string,
  signal: AbortSignal,
): Promise<ImapSettings> {
  const { settings } = await request('', {
    query: { connection_uuid: connectionUuid },
    signal,
    isSuccess: (answer) => isObjectWithFields(answer['settings']),
    read: object({ settings: object({ email: text, host: text }) }),
    fallbackMessage: 'Could not load connection settings.',
  })
  return { ...NEW_INBOX, email: settings.email, host: settings.host }
}

const idempotentRequest = createIdempotentClient(request)

/**
 * Connects an inbox by IMAP, or updates its connection. This can take a while, because the service
 * tests the connection before it responds.
 */
export function saveImapAccount(settings: ImapSettings, connectionUuid: string | undefined) {
  const json = { ...settings, port: 993 }
  if (connectionUuid)
    return request('', { method: 'POST', json: { ...json, connection_uuid: connectionUuid } })
  // The browser uses `identity` to recognize a retry, so that no inbox is created twice. Omit the
  // password, because these values are stored.
  return idempotentRequest.create('', {
    json,
    identity: [settings.email, settings.host, settings.label],
  })
}
