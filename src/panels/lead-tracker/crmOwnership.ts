import { formatDateTime } from '../../lib/time.ts'
import type { CrmOwner, LeadSourceLink } from './leads.ts'

/** Names of the supported CRMs by provider key, in their official spelling. */
export const CRM_NAMES: ReadonlyMap<string, string> = new Map([
  ['jobnimbus', 'JobNimbus'],
  ['hubspot', 'HubSpot'],
  ['zoho', 'Zoho CRM'],
])

export type OwnedSource = Pick<
  LeadSourceLink,
  'provider' | 'resource_type' | 'crm_owner' | 'fields' | 'verified_at'
>

/** Returns who owns a lead in each external CRM: "HubSpot contact · Sales rep: Dana Reyes". */
export function getCrmOwnerTexts(sources: readonly OwnedSource[]): string[] {
  return sources.flatMap((link) => {
    const crm = CRM_NAMES.get(link.provider)
    if (!crm) return []
    const owner = link.crm_owner ?? link.fields.crm_owner
    const checkedText = formatDateTime(link.verified_at)
    const line = `${crm} ${link.resource_type || 'record'} · ${owner?.role || 'CRM owner'}: ${getCrmOwnerLabel(owner)}`
    return checkedText ? `${line} · Checked ${checkedText}` : line
  })
}

function getCrmOwnerLabel(owner: CrmOwner | null): string {
  if (owner?.state === 'unassigned') return 'Unassigned in CRM'
  if (owner?.state === 'assigned') return owner.name || 'CRM rep (name unavailable)'
  return 'Ownership not verified'
}
