import type { Tone } from '../../../kit/ui/index.ts'
import { isIntegrationConnected, type IntegrationRecord } from '../catalogue.ts'

/**
 * Returns whether the provider doesn't accept connections yet, or has to approve each company
 * first.
 */
export const mustRequestAccess = ({ connection_status, capability_stage }: IntegrationRecord) =>
  connection_status === 'planning' || capability_stage === 'access_required'

export const isComingSoon = ({ connection_status: status }: IntegrationRecord) =>
  status === 'coming_soon'

/** Returns the label and color of the badge that shows the connection status of a service. */
export function getConnectionStatusBadge(record: IntegrationRecord): { label: string; tone: Tone } {
  if (mustRequestAccess(record))
    return { label: record.availability_label || 'Access Required', tone: 'warning' }
  if (isComingSoon(record)) return { label: 'Coming Soon', tone: 'info' }
  if (isIntegrationConnected(record)) return { label: 'Connected', tone: 'success' }
  if (record.connection_status === 'error') return { label: 'Reconnect', tone: 'error' }
  return { label: 'Not Connected', tone: 'neutral' }
}

/** For each access mode of a connected service, explains what the assistant can do there. */
export const ACCESS_MODE_DESCRIPTIONS: Record<string, string> = {
  guarded_read_write: 'Can read and update. Quorvin confirms external changes before they happen.',
  read_only: 'Can read connected information.',
}
