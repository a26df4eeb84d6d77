import {
  convertLocalTimeToUtc,
  formatLocalIsoDateTime,
  parseTimeFromService,
} from '../../lib/time.ts'
import type { TrackedLead } from './tracked.ts'

/** The values in the form of a lead. All of them are strings. */
export interface LeadDraft {
  title: string
  company: string
  contact_name: string
  email: string
  phone: string
  requirement: string
  budget: string
  currency: string
  stage: string
  deal_value: string
  expected_close: string
  closed_at: string
  lost_reason: string
  notes: string
  next_action: string
  /** Time of the next follow-up, in the time zone of the device. */
  follow_up_at: string
  assigned_user_id: string
}

export const EMPTY_DRAFT: LeadDraft = {
  title: '',
  company: '',
  contact_name: '',
  email: '',
  phone: '',
  requirement: '',
  budget: '',
  currency: 'USD',
  stage: 'new',
  deal_value: '',
  expected_close: '',
  closed_at: '',
  lost_reason: '',
  notes: '',
  next_action: '',
  follow_up_at: '',
  assigned_user_id: '',
}

export function leadToDraft(lead: TrackedLead): LeadDraft {
  const texts = Object.keys(EMPTY_DRAFT).map((name) => [
    name,
    String(lead[name as keyof LeadDraft] ?? ''),
  ])
  const followUp = parseTimeFromService(lead.follow_up_at)
  return {
    ...(Object.fromEntries(texts) as unknown as LeadDraft),
    follow_up_at: followUp ? formatLocalIsoDateTime(followUp) : '',
  }
}

/**
 * Converts the follow-up time in the form to UTC. The service stores it like this, and the
 * assistant doesn't know the device's time zone.
 */
export const convertFollowUpTimeToUtc = (draft: LeadDraft): LeadDraft => ({
  ...draft,
  follow_up_at: convertLocalTimeToUtc(draft.follow_up_at) ?? '',
})

/**
 * Returns the lead with the values that were saved in its form. Keeps the old assignment, because
 * the service decides who the lead is assigned to.
 */
export function applyDraftToLead(lead: TrackedLead, draft: LeadDraft): TrackedLead {
  const { assigned_user_id: _, ...texts } = convertFollowUpTimeToUtc(draft)
  return { ...lead, ...texts }
}

/** Converts changed fields to the format of the service. */
export function toLeadRequestFields(changed: Partial<LeadDraft>): Record<string, unknown> {
  const fields = Object.entries(changed).flatMap(([name, text]) => {
    if (name === 'assigned_user_id') return text ? [[name, Number(text)]] : []
    return [[name, serializeLeadField(name, text)]]
  })
  return Object.fromEntries(fields) as Record<string, unknown>
}

const NUMBERS = ['budget', 'deal_value']
const DATES = ['expected_close', 'closed_at']

function serializeLeadField(name: string, text: string) {
  if (NUMBERS.includes(name)) return text === '' ? null : Number(text)
  if (DATES.includes(name)) return text || null
  if (name === 'follow_up_at') return convertLocalTimeToUtc(text)
  return text
}
