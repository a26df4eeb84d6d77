import type { WorkflowDestination } from './workflows.ts'

/** The part of the app in which the user can select a destination. */
export type SetupPage = 'profile' | 'settings' | 'integrations'

const STATUSES_IN_SETTINGS = ['ready', 'needs_destination', 'not_selected']

export function getDestinationSetupPage(
  workflowDestination: WorkflowDestination | null | undefined,
): SetupPage {
  if (!workflowDestination) return 'integrations'
  const { setup_action: action, status } = workflowDestination
  if (action === 'profile') return 'profile'
  if (action === 'destinations') return 'settings'
  // If the service doesn't say what to do next, it depends on the status.
  const isSetUpInSettings = !action && STATUSES_IN_SETTINGS.includes(status)
  return isSetUpInSettings ? 'settings' : 'integrations'
}

const STATUS_TEXTS: Record<string, string> = {
  not_selected: 'Connect and choose a provider',
  disconnected: 'Reconnect provider',
  needs_destination: 'Choose a destination',
  unavailable: 'Not available to Workflows',
  ready: 'Destination selected',
}

/**
 * Describes whether a company service is ready to receive records from workflows. A text from the
 * API response takes precedence.
 */
export const getDestinationStatusText = (
  workflowDestination: WorkflowDestination | null | undefined,
): string =>
  workflowDestination?.status_text ||
  STATUS_TEXTS[workflowDestination?.status || 'not_selected'] ||
  STATUS_TEXTS['not_selected']!
