import { createHttpClient } from '../../lib/http.ts'
import { toObjectOrEmpty, type Read, record, text } from '../../lib/read.ts'
import type { ErrorMessageOptions } from '../../lib/requestErrorMessages.ts'
import { turnOffExpiredAssistant } from './emailAssistant.ts'
import type { ProfileRecord } from './profile.ts'

const readSaved = record({ message: text, provider_sync: record({ status: text }) })

export type SaveResponse = Read<typeof readSaved>

const request = createHttpClient({ base: '/api/profile', xhr: true, fallback: 'Save failed' })

export async function loadProfile(
  signal?: AbortSignal,
  errorMessages: ErrorMessageOptions = { fallback: 'Failed to load profile' },
): Promise<ProfileRecord> {
  const response = await request('', {
    signal,
    errorSources: [],
    // Don't use a cached response. The `Date` header of a new one shows whether the device's clock
    // is wrong, which matters for the Email Assistant's remaining time.
    cache: 'no-store',
    logPrefix: '[Profile] Load error:',
    ...errorMessages,
  })
  return turnOffExpiredAssistant(toObjectOrEmpty(response['profile'] ?? response))
}

export const saveProfile = (body: object) =>
  request('', {
    method: 'POST',
    json: body,
    read: readSaved,
    errorSources: ['message', 'fields', 'error'],
    fallback: (status) => `Save failed (${status})`,
    logPrefix: '[Profile] Save error:',
  })
