import { createHttpClient } from '../../../lib/http.ts'
import { flag, list, optional, object, text, type Read } from '../../../lib/read.ts'

/** Status of the user's own connection to Zoho People. */
const readStatus = object({
  connected: flag,
  /**
   * Status of the connection. `needs_attention` means that the user has to reconnect the account.
   */
  status: text,
  label: text,
  region: text,
  /** Data that the connection can read. Possible values are `people`, `leave` and `attendance`. */
  scopes: list(text),
  /** Whether our service is registered with Zoho. If not, no user can connect an account. */
  configured: optional(flag),
  attendance_available: flag,
  /**
   * Changes when a different account is connected. Data of the old account must be discarded then.
   */
  connection_revision: text,
})

export type ZohoPeopleStatus = Read<typeof readStatus>

export interface ZohoPeopleSettings {
  label: string
  region: string
  attendance: boolean
}

export const ZOHO_REGIONS = [
  { value: 'us', label: 'United States' },
  { value: 'eu', label: 'Europe' },
  { value: 'in', label: 'India' },
  { value: 'au', label: 'Australia' },
  { value: 'jp', label: 'Japan' },
  { value: 'ca', label: 'Canada' },
  { value: 'sa', label: 'Saudi Arabia' },
  { value: 'cn', label: 'China' },
]

const request = createHttpClient({
  base: '/api/zoho-people/',
  errorMessageSources: ['message'],
  fallbackMessage: 'Zoho People could not complete this request.',
})

export const loadZohoPeopleStatus = (signal?: AbortSignal) =>
  request('status', { signal, read: readStatus })

/** Returns the address of Zoho's sign-in page. */
export const requestZohoSignInUrl = ({ region, label, attendance }: ZohoPeopleSettings) =>
  request('connect', {
    method: 'POST',
    read: object({ url: text }),
    json: { region, label: label.trim(), attendance },
  })

/**
 * Tests the connection. Returns a sentence with the result, even if the connection doesn't work.
 */
export const testZohoPeopleConnection = () =>
  request('test', { method: 'POST', json: {}, read: object({ message: text }) })

export const disconnectZohoPeople = () => request('disconnect', { method: 'POST', json: {} })
