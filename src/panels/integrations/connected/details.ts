import { createClient } from '../../../lib/http.ts'
import { formatDate, parseServiceTime } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import { isConnected, type IntegrationRecord } from '../catalogue.ts'
import type { TestResult } from '../connect/requests.ts'

/** What the assistant can do with a service for this account. */
export interface CapabilityDetails {
  capabilities?: readonly { description?: string | null }[] | null
  available_intents?: readonly string[] | null
}

const request = createClient({
  errors: ['error'],
  fallback: 'Capability details could not be loaded.',
})

export const loadDetails = (key: string, signal: AbortSignal) =>
  request<CapabilityDetails>(path`/api/integrations/${key}/details`, { signal })

/** The latest test knows more than the catalogue. */
export const isHealthy = (record: IntegrationRecord, test: TestResult | undefined) =>
  test?.isOk ?? isConnected(record)

/** Where the service puts things when nobody says where. */
export function defaultDestination(record: IntegrationRecord): string | undefined {
  const { default_workspace_name: workspace, selected_location_id: chosen, locations } = record
  if (workspace) return workspace
  if (!chosen || !locations) return undefined
  return locations.find(({ id }) => id === chosen)?.name || chosen
}

export function destinationsOf({ workspaces, locations }: IntegrationRecord): string[] {
  const names = workspaces
    ? workspaces.map(({ name }) => name)
    : (locations ?? []).map(({ id, name }) => name || id)
  return names.filter((name) => typeof name === 'string')
}

/** A time that can't be read stays as it is stored. */
export function lastVerified({ last_successful_check_at: value }: IntegrationRecord): string {
  if (!value) return 'Not verified yet'
  const time = parseServiceTime(value)
  return time ? formatDate(time, { dateStyle: 'medium', timeStyle: 'short' }) : value
}
