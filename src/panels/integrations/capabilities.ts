/*
 * Supplies the sentences that tell users what the assistant can and can't do with a service. Lists
 * from the catalog take precedence; an empty one is replaced by defaults that depend on the
 * connection status and, for capabilities, on the category. Both lists are chosen independently,
 * so a service can combine its own capabilities with default limitations.
 */
import { isIntegrationConnected, type IntegrationRecord } from './catalogue.ts'

/**
 * Returns what the assistant can do with a service. If the catalog doesn't contain this, returns
 * the default for the service's category.
 */
export const getAssistantCapabilities = (record: IntegrationRecord): readonly string[] =>
  record.chat_can.length > 0 ? record.chat_can : defaultCapabilities(record)

/**
 * Limitations from the catalog replace the defaults completely. A service with its own list
 * therefore doesn't get the sentence about connecting first, even while it is disconnected.
 */
export const getAssistantLimitations = (record: IntegrationRecord): readonly string[] =>
  record.chat_cannot.length > 0 ? record.chat_cannot : defaultBoundaries(record)

/**
 * The status is checked before the category, so that a planned finance service doesn't advertise
 * finance actions. Categories without an entry, such as `email` or `hr`, get the general
 * sentences.
 */
function defaultCapabilities(record: IntegrationRecord): readonly string[] {
  if (isPlannedIntegration(record)) return PLANNED_CAPABILITIES
  return CAPABILITIES_BY_CATEGORY[record.category] ?? GENERAL_CAPABILITIES
}

function defaultBoundaries(record: IntegrationRecord): readonly string[] {
  // The last sentence always applies, the others depend on the status: `active` gives one
  // sentence, `disconnected` two and `coming_soon` all three.
  return [
    !isIntegrationConnected(record) && 'Cannot use live provider data until connected.',
    isPlannedIntegration(record) && 'Not available for live actions yet.',
    'Does not expose raw provider APIs or MCP tool catalogs directly to chat.',
  ].filter((sentence) => sentence !== false)
}

/**
 * Includes `planning`, so services that still need the provider's approval are described like
 * those that are coming soon.
 */
const isPlannedIntegration = ({ connection_status: status }: IntegrationRecord) =>
  status === 'planning' || status === 'coming_soon'

const PLANNED_CAPABILITIES = [
  'Show setup status and planned direction',
  'Explain what will be possible when this connector ships',
  'Collect request/access-review details when available',
]

const GENERAL_CAPABILITIES = [
  'Show connection status',
  'Explain setup requirements',
  'Route supported requests to Quorvin’s curated tool layer',
]

/**
 * The keys have to match the category keys of the catalog exactly; a misspelled one would silently
 * lead to the general sentences.
 */
const CAPABILITIES_BY_CATEGORY: Record<string, readonly string[]> = {
  project_management: [
    'Summarize connected project/work data',
    'Find records by natural language',
    'Create or update work items only through the verified provider workflow',
  ],
  communication: [
    'Summarize recent permitted messages',
    'Send confirmed updates where the connector supports writes',
    'Ask for clarification before posting to ambiguous channels',
  ],
  documents: [
    'Find and summarize supported files',
    'Help route documents into Quorvin workflows',
    'Use provider-safe paths and confirmations for uploads/shares',
  ],
  verticals: [
    'Look up provider-specific operational data where connected',
    'Summarize schedules, jobs, customers, requests, quotes, or vertical workflow status where supported',
    'Use confirmed provider writes only when implemented for that connector',
  ],
  crm: [
    'Look up customers, leads, contacts, jobs, or deals where supported',
    'Summarize account/customer status',
    'Use verified CRM writes only when implemented',
  ],
  finance: [
    'Check connection status and permitted finance data',
    'Prepare guarded finance actions where enabled',
    'Use provider receipts and approval gates for writes',
  ],
}
