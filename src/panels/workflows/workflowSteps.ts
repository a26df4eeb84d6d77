import {
  SERVICES,
  type Destinations,
  type ServiceKey,
  type Workflow,
  type WorkflowDestination,
} from './workflows.ts'

/** One step of a workflow. */
export interface WorkflowStep {
  /**
   * What the step does. This is also the name of its icon. A step with the key of a company
   * service, such as "crm", sends records to that service.
   */
  kind: string
  /** Short name in capital letters, such as "NOTIFY". */
  heading: string
  caption: string
}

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
  ].map((step) => ({ kind: step.id, heading: step.id.toUpperCase(), caption: step.name }))
}

const SERVICE_NAMES: Record<ServiceKey, string> = {
  crm: 'CRM',
  calendar: 'Calendar',
  ticketing: 'Support',
}

export interface WorkflowStepDisplay extends WorkflowStep {
  /** Where the step sends its records. By clicking the step, the user can change this. */
  destination?: StepDestination
}

interface StepDestination {
  service: ServiceKey
  /** Accessible name of the step's button, such as "Change CRM destination". */
  label: string
  /** Whether the user still has to set up the destination. */
  isMissing: boolean
  /** Short text for setting up a missing destination, such as "Choose" or "Reconnect". */
  action: string
}

/**
 * Returns what to display for a workflow step. For a step of a company service, such as the CRM,
 * this includes where it stores its records, or that this still has to be set up.
 */
export function getWorkflowStepDisplay(
  step: WorkflowStep,
  destinationsByService: Destinations | null,
): WorkflowStepDisplay {
  const service = getServiceOfStep(step)
  if (!destinationsByService || !service) return step
  const destination = destinationsByService[service]
  return destination?.status === 'ready'
    ? getStepWithReadyDestination(step, service, destination)
    : getStepWithMissingDestination(step, service, destination)
}

const getServiceOfStep = ({ kind }: WorkflowStep): ServiceKey | undefined =>
  SERVICES.find((service) => service === kind)

const getStepWithReadyDestination = (
  step: WorkflowStep,
  service: ServiceKey,
  { label, target_name }: WorkflowDestination,
): WorkflowStepDisplay => ({
  ...step,
  caption: label ? [label, target_name].filter(Boolean).join(' · ') : step.caption,
  destination: {
    service,
    label: `Change ${SERVICE_NAMES[service]} destination`,
    isMissing: false,
    action: '',
  },
})

function getStepWithMissingDestination(
  step: WorkflowStep,
  service: ServiceKey,
  destination: WorkflowDestination | null | undefined,
): WorkflowStepDisplay {
  const action = destination?.action_label || 'Choose'
  const setupPlace = destination?.setup_action === 'profile' ? 'in Profile' : 'destination'
  const defaultCaption = destination?.status === 'not_selected' ? 'Bypassed' : 'Setup needed'
  return {
    ...step,
    caption: destination?.status_text || defaultCaption,
    destination: {
      service,
      label: `${action} ${service} ${setupPlace}`,
      isMissing: true,
      action,
    },
  }
}
