import { emitResourceChanged } from '../../kit/context/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import { rethrowVersionErrorAsConflict } from '../../lib/rethrowVersionErrorAsConflict.ts'
import {
  dictionary,
  toObjectOrEmpty,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import { readTrackedLead, type LeadView, type TrackedLead } from './tracked.ts'

export type LeadScope = 'mine' | 'company'

export interface LeadFilters {
  scope: LeadScope
  view: LeadView
  search: string
  /** Sales stage to show. Empty for all stages. */
  stage: string
  page: number
}

/**
 * Settings of the lead tracker: the CRM connections from which leads are imported automatically,
 * and when and how to send reminders.
 */
const readSettings = object({
  pull_connections: list(textId),
  inactivity_days: number,
  internal: flag,
  email: flag,
  morning: flag,
})

export type LeadTrackerSettings = Read<typeof readSettings>

const readPreferences = object({ revision: number, settings: readSettings })

export type LeadPreferences = Read<typeof readPreferences>

const readConnection = object({ key: textId, label: text, provider: text })

export type CrmConnection = Read<typeof readConnection>

const readLeads = object({
  leads: list(readTrackedLead),
  total: number,
  has_more: flag,
  /** False if the lead tracker contains no leads at all, even without filters. */
  has_records: optional(flag),
  /** Whether several people share the lead tracker. */
  team: flag,
  summary: object({ open: optional(number), needs_attention: optional(number) }),
  /** Number of matching leads in each stage, on all pages. */
  stage_counts: optional(dictionary(number)),
  preferences: optional(readPreferences),
  connections: list(readConnection),
  salespeople: list(object({ id, name: text })),
})

type LeadListReply = Read<typeof readLeads>

const readPerson = object({
  id,
  first_name: text,
  last_name: text,
  job_title: text,
  email: text,
  phone: text,
})

export type LinkedPerson = Read<typeof readPerson>

const readDetail = object({ lead: readTrackedLead, linked_people: list(readPerson) })

export type LeadDetail = Read<typeof readDetail>

export interface LeadPage extends LeadListReply {
  page: number
}

/** Number of leads on a page, which the service determines. */
export const PER_PAGE = 50

export const request = createHttpClient({
  base: '/api/lead-tracker',
  errorMessageSources: ['message'],
  fallbackMessage: 'Lead Tracker could not complete the request.',
})

/** Loads a page of leads. If it no longer exists, loads the last page instead. */
export async function loadLeads(filters: LeadFilters, signal?: AbortSignal): Promise<LeadPage> {
  const { scope, view, search, stage, page } = filters
  const query = { scope, view, search, stage, page }
  const reply = await request('', { query, signal, read: readLeads })
  if (reply.leads.length > 0 || page === 1) return { ...reply, page }
  const last = Math.max(1, Math.min(page - 1, Math.ceil(reply.total / PER_PAGE)))
  return loadLeads({ ...filters, page: last }, signal)
}

export const loadLead = (leadId: number, signal?: AbortSignal): Promise<LeadDetail> =>
  request(path`/${leadId}`, { signal, read: readDetail })

const idempotentRequest = createIdempotentClient(request, 'client_request_id')

const readWriteResponse = object({
  message: text,
  /** The saved record: a lead, or the settings of the lead tracker. */
  lead: toObjectOrEmpty,
  ui_events: optional(list(toObjectOrEmpty)),
})

async function notifyPanelsAfterWrite(pendingResponse: Promise<Read<typeof readWriteResponse>>) {
  const reply = await pendingResponse
  // Tell the other panels that display leads or contacts to reload them.
  if (reply.ui_events) emitResourceChanged(['lead_tracker', 'contacts'], reply)
  return reply
}

const sendNewLeadTrackerRecord = (address: string, json: object) =>
  notifyPanelsAfterWrite(idempotentRequest.create(address, { json, read: readWriteResponse }))

/**
 * Sends a change to a lead, the settings or a sales target. `json` has to contain the revision on
 * which the change is based, so that the service can reject it if someone else has saved a newer one.
 */
const sendLeadTrackerChange = (
  /**
   * Identifies what is changed. If the response is lost, a retry reuses the request's id, unless
   * another change to the same item was sent in between.
   */
  changedItem: unknown,
  json: object,
) =>
  notifyPanelsAfterWrite(
    idempotentRequest
      .update('/mutate', { changedItem, json, read: readWriteResponse })
      .catch(rethrowVersionErrorAsConflict),
  )

export type LeadAction = 'archive' | 'trash' | 'restore' | 'purge' | 'touch'

type LeadReference = Pick<TrackedLead, 'id' | 'revision'>

const getLeadRevisionFields = ({ id, revision }: LeadReference) => ({
  lead_id: id,
  expected_revision: revision,
})

export const saveLead = (lead: LeadReference | null, changes: Record<string, unknown>) =>
  lead
    ? sendLeadTrackerChange(['lead fields', lead.id], {
        action: 'save',
        changes,
        ...getLeadRevisionFields(lead),
      })
    : sendNewLeadTrackerRecord('/mutate', { action: 'save', changes })

export const runLeadAction = (lead: LeadReference, action: LeadAction) =>
  sendLeadTrackerChange(['lead action', lead.id], {
    action,
    ...getLeadRevisionFields(lead),
    ...(action === 'purge' && { confirm_permanent_delete: true }),
  })

export const saveLeadAsContact = (lead: LeadReference) =>
  sendNewLeadTrackerRecord('/handoff', { ...getLeadRevisionFields(lead), destination: 'contacts' })

/**
 * Saves the settings of the lead tracker. Returns the saved settings and the message from the
 * service.
 */
export async function saveLeadTrackerSettings(
  settings: LeadTrackerSettings,
  { revision }: LeadPreferences,
): Promise<{ message: string; preferences: LeadPreferences }> {
  // The response contains the saved settings in its field `lead`.
  const { message, lead: savedPreferences } = await sendLeadTrackerChange('settings', {
    action: 'settings',
    expected_revision: revision,
    settings,
  })
  return {
    message,
    preferences: {
      revision: number(savedPreferences['revision']) || revision + 1,
      settings: optional(readSettings)(savedPreferences['settings']) ?? settings,
    },
  }
}

export interface SalesTarget {
  scope: LeadScope
  /** First day of the month to which the sales target applies. */
  period_start: string
  currency: string
  amount: string
}

export const saveSalesTarget = (target: SalesTarget, revision: unknown) =>
  sendLeadTrackerChange('target', { action: 'target', expected_revision: revision, target })
