import { SERVICES, type Destinations, type ServiceKey, type Workflow } from './workflows.ts'

/** One step of a workflow. */
export interface WorkflowStep {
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
): WorkflowStep[] {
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

export interface WorkflowStepDisplay extends WorkflowStep {
  /** Where the step sends its records. By clicking the step, the user can change this. */
  destination?: { key: ServiceKey; label: string; isMissing: boolean; action: string }
}

/**
 * Returns what to display for a workflow step. For a step of a company service, such as the CRM,
 * this includes where it stores its records, or that this still has to be set up.
 */
export function getWorkflowStepDisplay(
  step: WorkflowStep,
  destinationsByService: Destinations | null,
): WorkflowStepDisplay {
  const { icon: key } = step
  if (!destinationsByService || !isCompanyService(key)) return step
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
