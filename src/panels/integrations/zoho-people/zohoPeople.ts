import { createClient } from '../../../lib/http.ts'
import { flag, list, maybe, record, text, type Read } from '../../../lib/read.ts'

/** The user's own connection to Zoho People. */
const readStatus = record({
  connected: flag,
  /** `needs_attention`: it has to be made again. */
  status: text,
  label: text,
  region: text,
  /** What it may read: `people`, `leave`, `attendance`. */
  scopes: list(text),
  /** The service is registered at Zoho; without that nobody can connect. */
  configured: maybe(flag),
  attendance_available: flag,
  /** Another value, another account: what is known of the old one is to be dropped. */
  connection_revision: text,
})

export type ZohoPeopleStatus = Read<typeof readStatus>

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
  request('status', { signal, read: readStatus })

/** Answers the address of the sign-in page at Zoho. */
export const connectZohoPeople = ({ region, label, attendance }: ZohoPeopleWishes) =>
  request('connect', {
    method: 'POST',
    read: record({ url: text }),
    json: { region, label: label.trim(), attendance },
  })

/** Answers what came of it, good or bad, in a sentence. */
export const testZohoPeople = () =>
  request('test', { method: 'POST', json: {}, read: record({ message: text }) })

export const disconnectZohoPeople = () => request('disconnect', { method: 'POST', json: {} })
