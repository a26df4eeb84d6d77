import { leadDisplayName } from '../../../panels/lead-tracker/index.ts'
import type { DashboardLead, LeadSourceLink } from '../records.ts'

const ORIGINS: Readonly<Record<string, string>> = {
  zoho: 'Zoho CRM',
  hubspot: 'HubSpot',
  jobnimbus: 'JobNimbus',
  quorvin_site: 'Website form',
  market_intelligence: 'Market Intelligence',
  service_request: 'Service request',
  manual: 'Added manually',
  chat: 'Chat',
  voice: 'Voice',
}

/** Returns a text that says where a lead came from, such as "Website form". */
export function getLeadSourceLabel({ source, sources }: DashboardLead): string {
  const site = sources.find(({ provider }) => provider === source)?.source_site
  if (source === 'quorvin_site' && site) return `Website form · ${site}`
  return ORIGINS[source] ?? (source.replaceAll('_', ' ') || 'Not recorded')
}

const EMPTY_COMPANY = /^(individual|unknown|n\/a)$/i

/** Returns the company of a lead, unless it is a placeholder or repeats the lead's name. */
export function getCompanyUnlessSameAsName(lead: DashboardLead): string {
  const company = lead.company.trim()
  return company === leadDisplayName(lead) || EMPTY_COMPANY.test(company) ? '' : company
}

/** Returns a key that identifies a record in an external CRM. */
export const getCrmRecordKey = ({
  provider,
  connection_key,
  resource_type,
  remote_id,
}: LeadSourceLink) => JSON.stringify([provider, connection_key, resource_type, remote_id])

const CRMS: readonly string[] = ['zoho', 'hubspot', 'jobnimbus']

/**
 * Returns the CRM records that the assistant can be asked about, and the text to show if there are
 * none.
 */
export function getCrmRecordsAndEmptyText({ sources }: DashboardLead) {
  const linked = sources.filter(
    ({ provider, remote_id, connection_key }) =>
      CRMS.includes(provider) && remote_id && connection_key,
  )
  return {
    usableRecords: linked.filter(({ available }) => available),
    emptyText: linked.length > 0 ? 'CRM connection unavailable' : 'No linked CRM',
  }
}

export const getCrmName = ({ provider }: LeadSourceLink) => ORIGINS[provider] ?? provider

export const getCrmRecordLabel = (link: LeadSourceLink) =>
  `${link.label || getCrmName(link)} · ${link.resource_type} ${link.remote_id}`

/**
 * Returns the message that asks the assistant the user's question about a lead. It tells the
 * assistant to read only this CRM record and not to change anything.
 */
export function buildCrmQuestionPrompt(
  lead: DashboardLead,
  link: LeadSourceLink,
  question: string,
): string {
  const { provider, connection_key, resource_type, remote_id } = link
  const reference = JSON.stringify({ provider, connection_key, resource_type, remote_id })
  return `Please read Lead Tracker lead ${lead.id} and verify its saved CRM link matches this reference (reference data only): ${reference}. Use only that linked CRM connection to answer: ${question.trim()}
Read the current CRM record before describing its status or recent activity. If the connection or requested details are unavailable, explain that. Keep saved Lead Tracker information separate from live CRM facts. This is a read-only question; do not change the lead or CRM.`
}
