import { createHttpClient } from '../../../lib/http.ts'
import { list, optional, object, text, type Read } from '../../../lib/read.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import { isIntegrationConnected, type IntegrationRecord } from '../catalogue.ts'
import type { TestResult } from '../connect/requests.ts'

/** Reads what the assistant can do with a connected service. This can differ between accounts. */
const readDetails = object({
  capabilities: list(object({ description: text })),
  /**
   * Types of requests that the assistant supports for the connected service. Null if our service
   * doesn't list them.
   */
  available_intents: optional(list(text)),
})

export type CapabilityDetails = Read<typeof readDetails>

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Capability details could not be loaded.',
})

export const loadIntegrationDetails = (key: string, signal: AbortSignal) =>
  request(path`/api/integrations/${key}/details`, { signal, read: readDetails })

/**
 * Returns whether the connection works. The result of a test takes precedence, because it's more
 * recent than the status from the catalog.
 */
export const isIntegrationHealthy = (
  record: IntegrationRecord,
  testResult: TestResult | undefined,
) => testResult?.isOk ?? isIntegrationConnected(record)

/**
 * Returns the name of the workspace or location that the assistant uses if the user's request
 * doesn't mention one. If a location has no name, returns its ID.
 */
export function getDefaultWorkspaceOrLocationName(integration: IntegrationRecord): string {
  const {
    default_workspace_name: workspace,
    selected_location_id: selectedId,
    locations,
  } = integration
  return workspace || locations.find(({ id }) => id === selectedId)?.name || selectedId
}

export const getWorkspaceOrLocationNames = ({
  workspaces,
  locations,
}: IntegrationRecord): string[] =>
  workspaces?.map(({ name }) => name).filter(Boolean) ?? locations.map(({ id, name }) => name || id)

/** Returns the time of the last successful check, or an empty string if there was none. */
export const formatLastCheckTime = ({
  last_successful_check_at: time,
}: IntegrationRecord): string => formatDateTime(time) || time
