import { formatMoney } from '../../lib/money.ts'
import { joinNameParts } from '../../lib/names.ts'
import {
  dateWithoutTime,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../lib/read.ts'
import { formatDate, formatDateTime } from '../../lib/time.ts'
import { leadFields, LEAD_STAGES, type Lead } from './leads.ts'

const readActivity = object({ created_at: text, action: text, details: text })

export type LeadActivity = Read<typeof readActivity>

/** Reads a lead with all data that the lead tracker stores. */
export const readTrackedLead = object({
  ...leadFields,
  /**
   * Increases with each change to the lead. Each write contains the revision on which it's based.
   */
  revision: number,
  /** Whether the user can edit the lead. Null means yes. */
  can_edit: optional(flag),
  requirement: text,
  budget: text,
  currency: text,
  deal_value: text,
  expected_close: dateWithoutTime,
  closed_at: dateWithoutTime,
  lost_reason: text,
  notes: text,
  next_action: text,
  follow_up_at: text,
  assigned_user_id: optional(id),
  assigned_to_name: text,
  added_by_name: text,
  source: text,
  contact_id: optional(id),
  archived_at: text,
  deleted_at: text,
  activity: list(readActivity),
})

export type TrackedLead = Read<typeof readTrackedLead>

export type LeadView = 'active' | 'all' | 'resolved' | 'archive' | 'trash'

export const LEAD_VIEWS: readonly { value: LeadView; label: string }[] = [
  { value: 'active', label: 'Open' },
  { value: 'all', label: 'All' },
  { value: 'resolved', label: 'Won / lost' },
  { value: 'archive', label: 'Archive' },
  { value: 'trash', label: 'Trash' },
]

const isClosedStage = (stage: string) => stage === 'won' || stage === 'lost'

/** Returns the sales stages that a view such as "Active" can contain. */
export const getLeadStagesInView = (view: LeadView) =>
  LEAD_STAGES.filter(({ value }) => {
    if (view === 'active') return !isClosedStage(value)
    return view === 'resolved' ? isClosedStage(value) : true
  })

export const canEditLead = ({ can_edit }: TrackedLead) => can_edit !== false
export const isArchivedOrDeleted = ({ archived_at, deleted_at }: TrackedLead) =>
  Boolean(archived_at || deleted_at)

/** Converts a key to a label: "site_visit" becomes "Site visit". */
export const formatKeyAsLabel = (key: string): string =>
  key.charAt(0).toUpperCase() + key.slice(1).replaceAll('_', ' ')

/** Titles that say nothing about the lead, such as "New lead". */
const GENERIC_TITLE = /^(individual|lead|new lead)?$/i

/** Returns the title of a lead, or its contact or company if the title is meaningless. */
export function leadDisplayTitle({ title, contact_name, company }: Lead): string {
  if (title && !GENERIC_TITLE.test(title.trim())) return title
  return contact_name || company || title || 'Untitled lead'
}

/**
 * Returns the contact's name, the company and the email address of a lead. Leaves out the name if
 * it's already displayed as the title.
 */
export function getDetailsMissingInTitle(lead: Lead): { nameAndCompany: string[]; email: string } {
  const { contact_name, company, email } = lead
  const name = contact_name === leadDisplayTitle(lead) ? '' : contact_name
  // The company "Individual" is a placeholder, not the name of a company.
  const companyName = company === 'Individual' ? '' : company
  return { nameAndCompany: [name, companyName].filter(Boolean), email }
}

export function formatDealValue({ deal_value, currency }: TrackedLead): string {
  if (deal_value === '') return 'Value not set'
  return formatMoney(deal_value, { currency: currency || 'USD', withCode: true })
}

export function formatCloseDate({ stage, closed_at, expected_close }: TrackedLead): string {
  return isClosedStage(stage)
    ? `Closed: ${formatDate(closed_at) || 'Date not set'}`
    : `Expected: ${formatDate(expected_close) || 'Date not set'}`
}

export const formatFollowUpTime = (time: string): string => formatDateTime(time) || 'Not scheduled'

export const getPersonName = (person: { first_name: string; last_name: string }) =>
  joinNameParts(person.first_name, person.last_name)
