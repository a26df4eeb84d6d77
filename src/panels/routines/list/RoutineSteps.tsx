import { ChevronRight } from 'lucide-react'
import { Button, Section } from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import {
  countStepOutcomes,
  readingOf,
  type Routine,
  type RoutineStepEntry,
  type StepGroup,
} from '../routines.ts'
import type { RoutineListing } from './MyRoutines.tsx'

interface StepsToggleProps {
  routine: Routine
  listing: RoutineListing
}

/** Shows and hides the steps below the routine. */
export function StepsToggle({ routine, listing }: StepsToggleProps) {
  const { id, name, isMultiStep, steps } = routine
  if (!isMultiStep || steps.length === 0) return '—'
  const isOpen = listing.isUnfolded(id)
  return (
    <Button
      tone="quiet"
      size="small"
      className="qv-routine-steps-toggle"
      aria-label={`${stepsLabel(routine)} of ${name}`}
      aria-expanded={isOpen}
      onClick={() => listing.unfold(id)}
    >
      <ChevronRight aria-hidden="true" />
      {stepsLabel(routine)}
    </Button>
  )
}

export function stepsLabel({ steps, documents }: Pick<Routine, 'steps' | 'documents'>): string {
  if (!documents) return plural(steps.length, 'step')
  const { done } = countStepOutcomes(steps.map(({ state }) => state))
  return `${plural(steps.length, 'section')} · ${done}/${steps.length} complete`
}

interface RoutineStepsProps {
  routine: Routine
  onEdit: (id: number) => void
}

/** Each step leads to the routine that it is. */
export function RoutineSteps({ routine: { steps, documents }, onEdit }: RoutineStepsProps) {
  if (!documents) return <StepNames steps={steps} onEdit={onEdit} />
  return documents.map((group) => (
    <Section
      // Two documents may have one name.
      key={group.steps[0]?.id}
      className="qv-section-quiet"
      title={`${group.name} — ${readingOf(group)}`}
      hint={sectionGroupStatus(group)}
      named={false}
      mountOnOpen
    >
      <StepNames steps={group.steps} onEdit={onEdit} />
    </Section>
  ))
}

const StepNames = ({
  steps,
  onEdit,
}: {
  steps: readonly RoutineStepEntry[]
  onEdit: (id: number) => void
}) => (
  <ol className="qv-routine-steps">
    {steps.map(({ id, name }) => (
      <li key={id}>
        <Button tone="quiet" size="small" onClick={() => onEdit(id)}>
          {name}
        </Button>
      </li>
    ))}
  </ol>
)

export function sectionGroupStatus({ steps }: StepGroup<RoutineStepEntry>): string {
  const states = steps.map(({ state }) => state)
  if (!states.some(Boolean)) return `${steps.length} ready`
  const { done, failed } = countStepOutcomes(states)
  return `${failed > 0 ? `${failed} failed · ` : ''}${done}/${steps.length} complete`
}
