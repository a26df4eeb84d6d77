import { ArrowRight, Plus } from 'lucide-react'
import {
  getWorkflowStepDisplay,
  type WorkflowStepDisplay,
  type WorkflowStep,
} from '../workflowSteps.ts'
import type { Destinations, ServiceKey } from '../workflows.ts'
import { WorkflowIcon } from './WorkflowIcon.tsx'

interface WorkflowStepStripProps {
  trigger: { icon: string; label: string }
  steps: readonly WorkflowStep[]
  /**
   * Where workflows store their records in each company service, such as the CRM. If omitted, the
   * steps of these services can't be clicked.
   */
  destinations?: Destinations
  onChooseDestination?: (service: ServiceKey) => void
}

/** Shows a workflow as a row of steps, from its trigger to its last step. */
export function WorkflowStepStrip({
  trigger,
  steps,
  destinations,
  onChooseDestination,
}: WorkflowStepStripProps) {
  const triggerStep: WorkflowStepDisplay = {
    kind: trigger.icon,
    heading: 'TRIGGER',
    caption: trigger.label,
  }
  const displayedSteps = [
    triggerStep,
    ...steps.map((step) => getWorkflowStepDisplay(step, destinations ?? null)),
  ]
  return (
    <ol className="qv-flow">
      {displayedSteps.map((step, index) => (
        // oxlint-disable-next-line react/no-array-index-key
        <li key={`${step.kind} ${index}`} data-trigger={index === 0 || undefined}>
          {index > 0 && <ArrowRight className="qv-flow-arrow" size={16} aria-hidden="true" />}
          <StepBox step={step} onChooseDestination={onChooseDestination} />
        </li>
      ))}
    </ol>
  )
}

interface StepBoxProps {
  step: WorkflowStepDisplay
  onChooseDestination: WorkflowStepStripProps['onChooseDestination']
}

function StepBox({ step, onChooseDestination }: StepBoxProps) {
  const { destination } = step
  if (!destination || !onChooseDestination)
    return (
      <div className="qv-flow-step">
        <StepContent step={step} />
      </div>
    )
  return (
    <button
      type="button"
      className="qv-flow-step"
      aria-label={destination.label}
      data-missing={destination.isMissing || undefined}
      onClick={() => onChooseDestination(destination.service)}
    >
      <StepContent step={step} />
    </button>
  )
}

const StepContent = ({
  step: { kind, heading, caption, destination },
}: {
  step: WorkflowStepDisplay
}) => (
  <>
    <span className="qv-flow-box">
      {destination?.isMissing ? (
        <>
          <Plus size={18} aria-hidden="true" />
          <small>{destination.action}</small>
        </>
      ) : (
        <WorkflowIcon name={kind} />
      )}
    </span>
    <b>{heading}</b>
    <small>{caption}</small>
  </>
)
