import { ChevronRight } from 'lucide-react'
import { Button, Section } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { describeReadingSteps, type StepGroup } from '../documentSteps.ts'
import { countStepOutcomes, type Routine, type RoutineStepEntry } from '../routines.ts'
import type { RoutineListActions } from './MyRoutines.tsx'

interface StepsToggleProps {
  routine: Routine
  listActions: RoutineListActions
}

/** Button that shows or hides the steps of a routine. */
export function ToggleRoutineStepsButton({ routine, listActions }: StepsToggleProps) {
  const { id, name, isMultiStep, steps } = routine
  if (!isMultiStep || steps.length === 0) return '—'
  const isOpen = listActions.isExpanded(id)
  return (
    <Button
      tone="quiet"
      size="small"
      className="qv-routine-steps-toggle"
      aria-label={`${getStepCountLabel(routine)} of ${name}`}
      aria-expanded={isOpen}
      onClick={() => listActions.toggleSteps(id)}
    >
      <ChevronRight aria-hidden="true" />
      {getStepCountLabel(routine)}
    </Button>
  )
}

/**
 * If a routine compares documents, `stepsByDocument` isn't null. Each step then reads a section of
 * one of the documents.
 */
export function getStepCountLabel({
  steps,
  stepsByDocument,
}: Pick<Routine, 'steps' | 'stepsByDocument'>): string {
  if (!stepsByDocument) return formatCountWithNoun(steps.length, 'step')
  const { done } = countStepOutcomes(steps.map(({ state }) => state))
  return `${formatCountWithNoun(steps.length, 'section')} · ${done}/${steps.length} complete`
}

interface RoutineStepsProps {
  routine: Routine
  onEdit: (id: number) => void
}

/** The steps of a routine. Each one is a routine itself, and a click opens it in the editor. */
export function RoutineSteps({ routine: { steps, stepsByDocument }, onEdit }: RoutineStepsProps) {
  if (!stepsByDocument) return <StepNames steps={steps} onEdit={onEdit} />
  return stepsByDocument.map((group) => (
    <Section
      // Document names aren't unique, so they can't be the key.
      key={group.steps[0]?.id}
      className="qv-section-quiet"
      title={`${group.name} — ${describeReadingSteps(group)}`}
      hint={sectionGroupStatus(group)}
      hidesTitleFromAssistant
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
