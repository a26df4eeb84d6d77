import { createClient } from '../../../lib/http.ts'

/** The user's own connection to Zoho People. */
export interface ZohoPeopleStatus {
  connected: boolean
  /** `needs_attention`: it has to be made again. */
  status?: string | null
  label?: string | null
  region?: string | null
  /** What it may read: `people`, `leave`, `attendance`. */
  scopes?: readonly string[]
  /** The service is registered at Zoho; without that nobody can connect. */
  configured?: boolean
  attendance_available?: boolean
  /** Another value, another account: what is known of the old one is to be dropped. */
  connection_revision?: number | string | null
}

export interface ZohoPeopleWishes {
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

const request = createClient({
  base: '/api/zoho-people/',
  errors: ['message'],
  fallback: 'Zoho People could not complete this request.',
})

export const loadZohoPeopleStatus = (signal?: AbortSignal) =>
  request<ZohoPeopleStatus>('status', { signal })

/** Answers the address of the sign-in page at Zoho. */
export const connectZohoPeople = ({ region, label, attendance }: ZohoPeopleWishes) =>
  request<{ url?: unknown }>('connect', {
    method: 'POST',
    json: { region, label: label.trim(), attendance },
  })

/** Answers what came of it, good or bad, in a sentence. */
export const testZohoPeople = () =>
  request<{ message?: string }>('test', { method: 'POST', json: {} })

export const disconnectZohoPeople = () => request('disconnect', { method: 'POST', json: {} })
