/** A lead as every list of leads has it. */
export interface Lead {
  id: number
  contact_name?: string | null
  title?: string | null
  company?: string | null
  email?: string | null
  phone?: string | null
  stage?: string | null
  sources?: readonly LeadSourceLink[] | null
}

/** Where a lead came from, or where another system keeps it too. */
export interface LeadSourceLink {
  provider: string
  connection_key?: string | null
  resource_type?: string | null
  remote_id?: string | null
  /** What the other system says of the lead. */
  remote_status?: string | null
  /** The connection can be used now. */
  available?: boolean
  label?: string | null
  crm_owner?: CrmOwner | null
  /** What was taken from there; some links have the owner among it. */
  fields?: { crm_owner?: CrmOwner | null; [field: string]: unknown } | null
  /** When the owner was last looked up. */
  verified_at?: string | null
  source_site?: string | null
}

export interface CrmOwner {
  state?: string | null
  name?: string | null
  /** What the other system calls its owners. */
  role?: string | null
}

/** In the order in which a lead passes through them. */
export const LEAD_STAGES = [
  { value: 'new', label: 'New' },
  { value: 'contacted', label: 'Contacted' },
  { value: 'qualified', label: 'Qualified' },
  { value: 'quoted', label: 'Quoted' },
  { value: 'won', label: 'Won' },
  { value: 'lost', label: 'Lost' },
] as const

export const leadStageLabel = (stage: string | null | undefined): string =>
  LEAD_STAGES.find(({ value }) => value === stage)?.label ?? (stage || 'Not set')

/** Titles that other systems give to whatever comes in. */
const EMPTY_TITLE = /^(individual|lead|crm lead|contact|unknown|untitled)$/i

/** What a lead is called in a list. */
export function leadDisplayName(lead: Lead): string {
  const { contact_name, title, company, email, phone } = lead
  const own = title?.trim() ?? ''
  const names = [contact_name, EMPTY_TITLE.test(own) ? '' : own, company, email, phone]
  return names.map((name) => name?.trim()).find(Boolean) ?? `Lead #${lead.id}`
}
