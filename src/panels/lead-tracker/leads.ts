import { flag, id, idAsIs, list, optional, object, text, type Read } from '../../lib/read.ts'

const readOwner = object({
  /** "assigned" or "unassigned". Any other text means that the owner is unknown. */
  state: text,
  name: text,
  /** Role of the record's owner in the CRM, such as "Sales rep". */
  role: text,
})

export type CrmOwner = Read<typeof readOwner>

/**
 * Reads a link between a lead and another system: where the lead came from, or its record there.
 */
export const readLeadSource = object({
  provider: text,
  connection_key: text,
  resource_type: text,
  remote_id: optional(idAsIs),
  /** Status of the lead in the other system. */
  remote_status: text,
  /** Whether the connection to the other system can be used at the moment. */
  available: flag,
  label: text,
  crm_owner: optional(readOwner),
  /**
   * Data that was imported from the other system. May contain the record's owner if `crm_owner`
   * above is missing.
   */
  fields: object({ crm_owner: optional(readOwner) }),
  /**
   * When the service last checked who owns the lead's record in the external system, such as a CRM.
   */
  verified_at: text,
  source_site: text,
})

export type LeadSourceLink = Read<typeof readLeadSource>

/** The fields of a lead that every list contains. */
export const leadFields = {
  id,
  contact_name: text,
  title: text,
  company: text,
  email: text,
  phone: text,
  stage: text,
  sources: list(readLeadSource),
}

export const readLead = object(leadFields)

export type Lead = Read<typeof readLead>

/** The sales stages, in the order in which a lead goes through them. */
export const LEAD_STAGES = [
  { value: 'new', label: 'New' },
  { value: 'contacted', label: 'Contacted' },
  { value: 'qualified', label: 'Qualified' },
  { value: 'quoted', label: 'Quoted' },
  { value: 'won', label: 'Won' },
  { value: 'lost', label: 'Lost' },
] as const

export const leadStageLabel = (stage: string): string =>
  LEAD_STAGES.find(({ value }) => value === stage)?.label ?? (stage || 'Not set')

/**
 * Titles that other systems give to new records. They say nothing, so such a lead is listed by its
 * company or its contact details.
 */
const GENERIC_TITLE = /^(individual|lead|crm lead|contact|unknown|untitled)$/i

type Named = Pick<Lead, 'id' | 'contact_name' | 'title' | 'company' | 'email' | 'phone'>

/**
 * Returns the name that lists display for a lead: the contact's name or, if that is empty, the
 * title, company or another detail.
 */
export function leadDisplayName(lead: Named): string {
  const { contact_name, title, company, email, phone } = lead
  const names = [contact_name, GENERIC_TITLE.test(title.trim()) ? '' : title, company, email, phone]
  return names.map((name) => name.trim()).find(Boolean) ?? `Lead #${lead.id}`
}
