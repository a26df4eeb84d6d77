import { ArrowRight, Plus } from 'lucide-react'
import { getWorkflowStepDisplay, type FlowStepView, type FlowStep } from '../flow.ts'
import type { Destinations, ServiceKey } from '../workflows.ts'
import { WorkflowIcon } from './WorkflowIcon.tsx'

interface FlowStripProps {
  trigger: { icon: string; label: string }
  steps: readonly FlowStep[]
  /**
   * Where workflows store their records in each company service, such as the CRM. If omitted, the
   * steps of these services can't be clicked.
   */
  destinations?: Destinations
  onChoose?: (service: ServiceKey) => void
}

/** Shows an automated process as a row of steps, from its trigger to its last step. */
export function WorkflowStepStrip({ trigger, steps, destinations, onChoose }: FlowStripProps) {
  const triggerStep: FlowStepView = { icon: trigger.icon, name: 'TRIGGER', caption: trigger.label }
  const stepViews = [
    triggerStep,
    ...steps.map((step) => getWorkflowStepDisplay(step, destinations ?? null)),
  ]
  return (
    <ol className="qv-flow">
      {stepViews.map((step, index) => (
        // oxlint-disable-next-line react/no-array-index-key
        <li key={`${step.icon} ${index}`} data-trigger={index === 0 || undefined}>
          {index > 0 && <ArrowRight className="qv-flow-arrow" size={16} aria-hidden="true" />}
          {step.destination && onChoose ? (
            <button
              type="button"
              className="qv-flow-step"
              aria-label={step.destination.label}
              data-missing={step.destination.isMissing || undefined}
              onClick={() => onChoose(step.destination!.key)}
            >
              <StepContent step={step} />
            </button>
          ) : (
            <div className="qv-flow-step">
              <StepContent step={step} />
            </div>
          )}
        </li>
      ))}
    </ol>
  )
}

const StepContent = ({ step: { icon, name, caption, destination } }: { step: FlowStepView }) => (
  <>
    <span className="qv-flow-box">
      {destination?.isMissing ? (
        <>
          <Plus size={18} aria-hidden="true" />
          <small>{destination.action}</small>
        </>
      ) : (
        <WorkflowIcon name={icon} />
      )}
    </span>
    <b>{name}</b>
    <small>{caption}</small>
  </>
)
