import {
  SERVICES,
  type Destinations,
  type ServiceKey,
  type Workflow,
  type WorkflowDestination,
} from './workflows.ts'

/** One step of an automated process. */
export interface FlowStep {
  /**
   * Name of the icon. If it is a `ServiceKey`, such as "crm", the step sends records to that
   * service of the company.
   */
  icon: string
  name: string
  caption: string
}

const isCompanyService = (name: string): name is ServiceKey =>
  SERVICES.some((service) => service === name)

/** IDs of the steps that notify someone. They come last in a workflow. */
const FINAL_STEPS = ['notify', 'email']

/**
 * Returns the steps of an email workflow. Also includes company services that it doesn't use yet,
 * so that the user can connect them.
 */
export function getWorkflowStepsWithSuggestions(
  { slug, steps }: Workflow,
  destinationsByService: Destinations,
): FlowStep[] {
  const usefulServices: ServiceKey[] = [
    'crm',
    ...(slug === 'meeting-request' ? (['calendar'] as const) : []),
    ...(slug === 'tech-support' ? (['ticketing'] as const) : []),
  ]
  const missingSteps = usefulServices
    .filter((key) => !steps.some((step) => step.id === key))
    .map((key) => ({ id: key, name: destinationsByService[key]?.label || key.toUpperCase() }))
  return [
    ...steps.filter((step) => !FINAL_STEPS.includes(step.id)),
    ...missingSteps,
    ...steps.filter((step) => FINAL_STEPS.includes(step.id)),
  ].map((step) => ({ icon: step.id, name: step.id.toUpperCase(), caption: step.name }))
}

const SERVICE_NAMES: Record<ServiceKey, string> = {
  crm: 'CRM',
  calendar: 'Calendar',
  ticketing: 'Support',
}

export interface FlowStepView extends FlowStep {
  /** Where the step sends its records. By clicking the step, the user can change this. */
  destination?: { key: ServiceKey; label: string; isMissing: boolean; action: string }
}

/**
 * Returns what to display for a workflow step. For a step of a company service, such as the CRM,
 * this includes where it stores its records, or that this still has to be set up.
 */
export function getWorkflowStepDisplay(
  step: FlowStep,
  destinationsByService: Destinations | null,
): FlowStepView {
  if (!destinationsByService || !isCompanyService(step.icon)) return step
  const key = step.icon
  const serviceDestination = destinationsByService[key]
  if (serviceDestination?.status === 'ready')
    return {
      ...step,
      caption: serviceDestination.label
        ? [serviceDestination.label, serviceDestination.target_name].filter(Boolean).join(' · ')
        : step.caption,
      destination: {
        key,
        label: `Change ${SERVICE_NAMES[key]} destination`,
        isMissing: false,
        action: '',
      },
    }
  const action = serviceDestination?.action_label || 'Choose'
  return {
    ...step,
    caption:
      serviceDestination?.status_text ||
      (serviceDestination?.status === 'not_selected' ? 'Bypassed' : 'Setup needed'),
    destination: {
      key,
      label: `${action} ${key} ${serviceDestination?.setup_action === 'profile' ? 'in Profile' : 'destination'}`,
      isMissing: true,
      action,
    },
  }
}

/** The part of the app in which the user can select a destination. */
export type SetupPlace = 'profile' | 'settings' | 'integrations'

const STATUSES_IN_SETTINGS = ['ready', 'needs_destination', 'not_selected']

export function getDestinationSetupPage(
  workflowDestination: WorkflowDestination | null | undefined,
): SetupPlace {
  if (workflowDestination?.setup_action === 'profile') return 'profile'
  if (workflowDestination?.setup_action === 'destinations') return 'settings'
  return workflowDestination &&
    !workflowDestination.setup_action &&
    STATUSES_IN_SETTINGS.includes(workflowDestination.status)
    ? 'settings'
    : 'integrations'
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

/** Returns "Morning Briefing" for "morning-briefing". */
export const getNameFromSlug = (slug: string): string =>
  slug.replaceAll('-', ' ').replace(/\b\w/g, (letter) => letter.toUpperCase())
