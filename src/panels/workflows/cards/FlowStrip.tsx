import { ArrowRight, Plus } from 'lucide-react'
import { drawStep, type DrawnStep, type FlowStep } from '../flow.ts'
import type { Destinations, ServiceKey } from '../workflows.ts'
import { WorkflowIcon } from './WorkflowIcon.tsx'

interface FlowStripProps {
  trigger: { icon: string; label: string }
  steps: readonly FlowStep[]
  /** With them the steps of company services lead to their destinations. */
  sources?: Destinations
  onChoose?: (service: ServiceKey) => void
}

/** A process from what sets it off to its last step. */
export function FlowStrip({ trigger, steps, sources, onChoose }: FlowStripProps) {
  const first: DrawnStep = { icon: trigger.icon, name: 'TRIGGER', sub: trigger.label }
  const drawn = [first, ...steps.map((step) => drawStep(step, sources ?? null))]
  return (
    <ol className="qv-flow">
      {drawn.map((step, index) => (
        // oxlint-disable-next-line react/no-array-index-key
        <li key={`${step.icon} ${index}`} data-trigger={index === 0 || undefined}>
          {index > 0 && <ArrowRight className="qv-flow-arrow" size={16} aria-hidden="true" />}
          {step.leads && onChoose ? (
            <button
              type="button"
              className="qv-flow-step"
              aria-label={step.leads.label}
              data-missing={step.leads.isMissing || undefined}
              onClick={() => onChoose(step.leads!.key)}
            >
              <Node step={step} />
            </button>
          ) : (
            <div className="qv-flow-step">
              <Node step={step} />
            </div>
          )}
        </li>
      ))}
    </ol>
  )
}

const Node = ({ step: { icon, name, sub, leads } }: { step: DrawnStep }) => (
  <>
    <span className="qv-flow-box">
      {leads?.isMissing ? (
        <>
          <Plus size={18} aria-hidden="true" />
          <small>{leads.action}</small>
        </>
      ) : (
        <WorkflowIcon name={icon} />
      )}
    </span>
    <b>{name}</b>
    <small>{sub}</small>
  </>
)
