import { createHttpClient } from '../../lib/http.ts'
import { toObjectOrEmpty, type Read, object, text } from '../../lib/read.ts'
import { turnOffExpiredAssistant } from './emailAssistant.ts'
import type { ProfileRecord } from './profile.ts'

const readSaved = object({ message: text, provider_sync: object({ status: text }) })

export type SaveResponse = Read<typeof readSaved>

const request = createHttpClient({
  base: '/api/profile',
  sendsXhrHeader: true,
  fallbackMessage: 'Save failed',
})

export async function loadProfile(
  signal?: AbortSignal,
  fallbackMessage = 'Failed to load profile',
): Promise<ProfileRecord> {
  const response = await request('', {
    signal,
    // Don't use a cached response. The `Date` header of a new one shows whether the device's clock
    // is wrong, which matters for the Email Assistant's remaining time.
    cache: 'no-store',
    logPrefix: '[Profile] Load error:',
    errorMessageSources: [],
    fallbackMessage,
  })
  // Some responses contain the profile's fields directly, without a `profile` object around them.
  return turnOffExpiredAssistant(toObjectOrEmpty(response['profile'] ?? response))
}

export const saveProfile = (body: object) =>
  request('', {
    method: 'POST',
    json: body,
    read: readSaved,
    errorMessageSources: ['message', 'firstFieldError', 'error'],
    fallbackMessage: (status) => `Save failed (${status})`,
    logPrefix: '[Profile] Save error:',
  })
