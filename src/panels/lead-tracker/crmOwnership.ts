import { formatDate, parseServiceTime } from '../../lib/time.ts'
import type { LeadSourceLink } from './leads.ts'

const CRM_NAMES = new Map([
  ['jobnimbus', 'JobNimbus'],
  ['hubspot', 'HubSpot'],
  ['zoho', 'Zoho CRM'],
])

/** Who has a lead in each outside CRM: "HubSpot contact · Sales rep: Dana Reyes". */
export function crmOwnership(sources: readonly LeadSourceLink[]): string[] {
  return sources.flatMap((link) => {
    const crm = CRM_NAMES.get(link.provider)
    if (!crm) return []
    const owner = link.crm_owner ?? link.fields?.crm_owner
    const checked = parseServiceTime(link.verified_at, { bare: 'utc' })
    const line = `${crm} ${link.resource_type || 'record'} · ${owner?.role || 'CRM owner'}: ${ownerName(owner)}`
    return checked
      ? `${line} · Checked ${formatDate(checked, { dateStyle: 'medium', timeStyle: 'short' })}`
      : line
  })
}

function ownerName(owner: LeadSourceLink['crm_owner']): string {
  if (owner?.state === 'unassigned') return 'Unassigned in CRM'
  if (owner?.state === 'assigned') return owner.name || 'CRM rep (name unavailable)'
  return 'Ownership not verified'
}
