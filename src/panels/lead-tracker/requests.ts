import { emitResourceChanged } from '../../kit/context/index.ts'
import { createClient } from '../../lib/http.ts'
import { createOnce } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import type { LeadView, TrackedLead } from './tracked.ts'

export type LeadScope = 'mine' | 'company'

export interface LeadFilters {
  scope: LeadScope
  view: LeadView
  search: string
  /** Empty for all. */
  stage: string
  page: number
}

export interface LeadListReply {
  leads: TrackedLead[]
  total: number
  has_more?: boolean
  /** False while the tracker holds nothing at all. */
  has_records?: boolean
  /** Several people share the tracker. */
  team?: boolean
  summary?: { open?: number; needs_attention?: number }
  /** How many match in each stage, over all pages. */
  stage_counts?: Partial<Record<string, number>>
  preferences?: LeadPreferences
  connections?: CrmConnection[]
  salespeople?: { id: number; name: string }[]
}

export interface LeadPreferences {
  revision: number
  settings: LeadTrackerSettings
}

export interface LeadTrackerSettings {
  /** The CRM connections whose leads come in by themselves. */
  pull_connections: string[]
  inactivity_days: number
  internal: boolean
  email: boolean
  morning: boolean
}

export interface CrmConnection {
  key: string
  label: string
  provider: string
}

export interface LeadDetail {
  lead: TrackedLead
  linked_people?: LinkedPerson[]
}

export interface LinkedPerson {
  id: number
  first_name?: string | null
  last_name?: string | null
  job_title?: string | null
  email?: string | null
  phone?: string | null
}

export interface LeadPage extends LeadListReply {
  page: number
}

/** The service sends this many. */
export const PER_PAGE = 50

export const request = createClient({
  base: '/api/lead-tracker',
  errors: ['message'],
  fallback: 'Lead Tracker could not complete the request.',
})

/** A page of leads; when the last one went with its last lead, the one before. */
export async function loadLeads(filters: LeadFilters, signal?: AbortSignal): Promise<LeadPage> {
  const { scope, view, search, stage, page } = filters
  const query = { scope, view, search, stage, page }
  const reply = await request<LeadListReply>('', { query, signal })
  if (reply.leads.length > 0 || page === 1) return { ...reply, page }
  const last = Math.max(1, Math.min(page - 1, Math.ceil(reply.total / PER_PAGE)))
  return loadLeads({ ...filters, page: last }, signal)
}

export const loadLead = (id: number, signal?: AbortSignal): Promise<LeadDetail> =>
  request<LeadDetail>(path`/${id}`, { signal })

const once = createOnce(request, 'client_request_id')

export interface LeadWriteReply {
  message?: string
  /** As it is saved now. */
  lead?: unknown
  ui_events?: unknown[]
}

async function write(address: string, json: object): Promise<LeadWriteReply> {
  const reply = await once<LeadWriteReply>(address, { json })
  // Other panels show leads and contacts too.
  if (reply.ui_events)
    emitResourceChanged(['lead_tracker', 'contacts'], reply as Record<string, unknown>)
  return reply
}

export type LeadAction = 'archive' | 'trash' | 'restore' | 'purge' | 'touch'

type Known = Pick<TrackedLead, 'id' | 'revision'>

const named = ({ id, revision }: Known) => ({ lead_id: id, expected_revision: revision })

export const saveLead = (lead: Known | null, changes: Record<string, unknown>) =>
  write('/mutate', { action: 'save', changes, ...(lead && named(lead)) })

export const changeLead = (lead: Known, action: LeadAction) =>
  write('/mutate', {
    action,
    ...named(lead),
    ...(action === 'purge' && { confirm_permanent_delete: true }),
  })

export const handToContacts = (lead: Known) =>
  write('/handoff', { ...named(lead), destination: 'contacts' })

/** What they are afterwards, and what the service says about it. */
export async function saveSettings(
  settings: LeadTrackerSettings,
  { revision }: LeadPreferences,
): Promise<{ message: string; preferences: LeadPreferences }> {
  const { message = '', lead } = await write('/mutate', {
    action: 'settings',
    expected_revision: revision,
    settings,
  })
  const saved = lead as Partial<LeadPreferences> | null | undefined
  return {
    message,
    preferences: {
      revision: saved?.revision ?? revision + 1,
      settings: saved?.settings ?? settings,
    },
  }
}

export interface SalesTarget {
  scope: LeadScope
  /** The first day of its month. */
  period_start: string
  currency: string
  amount: string
}

export const saveTarget = (target: SalesTarget, revision: number) =>
  write('/mutate', { action: 'target', expected_revision: revision, target })
